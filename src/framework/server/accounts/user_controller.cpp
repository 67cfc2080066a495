#include "framework/server/accounts/user_controller.h"

namespace game {

int UserController::GetResourceAmount(std::string_view resourceName) const {
    const engine::Observable<int>* resource = _user->resources.Find(resourceName);
    return resource ? resource->Get() : 0;
}

int UserController::AddResourceAmount(std::string_view resourceName, int amount) {
    engine::Observable<int>* resource = _user->resources.Find(resourceName);
    if (!resource) return 0;
    *resource = resource->Get() + amount;
    return resource->Get();
}

bool UserController::SubscribeLocal(std::string_view resourceName, const engine::Handler<const int&>& handler) {
    engine::Observable<int>* resource = _user->resources.Find(resourceName);
    if (resource) resource->changed.Add(handler);
    return resource != nullptr;
}

void UserController::UnSubscribeLocal(std::string_view resourceName, const engine::Handler<const int&>& handler) {
    if (engine::Observable<int>* resource = _user->resources.Find(resourceName)) resource->changed.Remove(handler);
}

} // namespace game

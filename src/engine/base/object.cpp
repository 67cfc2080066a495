#include "engine/base/object.h"

#include <string>
#include <vector>

#include "engine/flow/flow.h"

namespace engine {
namespace {

std::vector<Object*>& Buried() {
    static std::vector<Object*> buried;
    return buried;
}

} // namespace

Object::Object() : _life(new Life) {
    _life->Hold();
}

Object::Object(Object& whole) : _life(whole._life), _isPart(true) {
    _life->Hold();
}

Object::~Object() {
    if (!_isPart) _life->alive = false;
    _life->Release();
}

void Bury::operator()(Object* object) const {
    if (!object->_isPart) object->_life->alive = false;
    Buried().push_back(object);
}

void FreeDestroyed() {
    auto& buried = Buried();
    do {
        Flows::The().Free(); // what they hold may still need their owner
        for (Object* object : std::exchange(buried, {})) delete object;
    } while (!buried.empty());
}

MissingObject::MissingObject(std::string_view type)
    : std::runtime_error("use of a missing or destroyed " + std::string(type)) {}

} // namespace engine

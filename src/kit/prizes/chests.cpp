#include "kit/prizes/chests.h"

#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/error_codes.h"
#include "framework/server/server_time.h"
#include "framework/text/durations.h"
#include "framework/text/words.h"
#include "kit/buildings/player_resources.h"
#include "kit/editor/game_editor.h"
#include "kit/services/service_section.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {

engine::TimeSpan ChestModel::TimeLeft(engine::DateTime now) const {
    return data.isOpening ? data.finishOpenTime - now : std::chrono::seconds(Template.time_to_open);
}

int ChestOperation::Check(const ChestDynamicModel* chest, engine::DateTime now) const {
    if (!chest) return ErrorCodes::ChestsInvalidInstanceId;
    if (chest->isOpening != isOpening) return ErrorCodes::ChestsInvalidState;
    const bool isOver = now >= chest->finishOpenTime;
    const bool isTime = isPaid ? now >= chest->startOpenTime && !isOver : isOver;
    return isOpening && !isTime ? ErrorCodes::ChestsInvalidTime : ErrorCodes::ChestsNone;
}

int PremiumFor(engine::TimeSpan timeLeft, const ResourcesWarehouse& resources) {
    const auto seconds = std::chrono::floor<std::chrono::seconds>(timeLeft).count();
    return resources.CalculateConversionToPremium("time",
                                                  static_cast<int>(std::clamp<int64_t>(seconds, INT32_MIN, INT32_MAX)));
}

// ChestSystem

void ChestSystem::StartOpen(Id chestId, OnChestStartOpenSuccess onSuccess, OnChestError onError) {
    const auto tell = [onSuccess = std::move(onSuccess)](CallBase&, bool) {
        if (onSuccess) onSuccess();
    };
    Ask(ChestOperations::StartOpen, chestId, tell, std::move(onError));
}

void ChestSystem::Open(const ChestOperation& operation, Id chestId, Id chestInventoryIndex, OnChestSuccess onSuccess,
                       OnChestError onError) {
    const auto remove = [data = engine::Ref(*_data), chestId, chestInventoryIndex, onSuccess = std::move(onSuccess)](
                            const CallBase& call, bool isFreeChest) {
        RemoveChest(*data, chestId, chestInventoryIndex, isFreeChest);
        if (onSuccess) onSuccess(call.prizes);
    };
    Ask(operation, chestId, remove, std::move(onError));
}

void ChestSystem::Ask(const ChestOperation& operation, Id chestId, OnAnswer onOk, OnChestError onError) {
    bool isFree = false;
    const ChestDynamicModel* chest = GetChest(chestId, isFree);
    int code = operation.Check(chest, _clock->GetServerTime());
    if (code == ErrorCodes::ChestsNone && operation.isPaid && !ValidateResources(*chest))
        code = ErrorCodes::ChestsNotEnoughResources;
    if (code != ErrorCodes::ChestsNone) return CallChestErrorCallback(code, onError);
    const auto call = _calls->Create(operation.call);
    call->Set("id", chestId).Set("time", _clock->GetServerTimestamp());
    call->Call(
        [onOk = std::move(onOk), isFree](CallBase& answered) { onOk(answered, isFree); },
        [onError = std::move(onError)](CallBase&) { CallChestErrorCallback(ErrorCodes::ResultCallError, onError); });
}

engine::TimeSpan ChestSystem::GetOpenTimeLeft(const ChestDynamicModel& chest) const {
    return chest.finishOpenTime - _clock->GetServerTime();
}

engine::TimeSpan ChestSystem::GetOpenTimeLeft(const ChestModel& chest) const {
    return chest.TimeLeft(_clock->GetServerTime());
}

int ChestSystem::GetOpenInstantlyPriceQuantity(engine::TimeSpan timeLeft) const {
    return PremiumFor(timeLeft, Resources());
}

std::string ChestSystem::GetOpenInstantlyPriceResource() const {
    return Resources().GetPremiumId();
}

ResourcesWarehouse ChestSystem::Resources() const {
    return ResourcesOf(*_player, *_gameData);
}

bool ChestSystem::ValidateResources(const ChestDynamicModel& chest) const {
    const ResourcesWarehouse resources = Resources();
    return resources.GetPremium() >= PremiumFor(GetOpenTimeLeft(chest), resources);
}

ChestDynamicModel* ChestSystem::GetChest(Id chestId, bool& isFreeChest) const {
    ChestDynamicModel* free = _data->GetFreeChest(chestId);
    isFreeChest = free != nullptr;
    ChestModel* own = _chests->Find(chestId);
    return free ? free : own ? &own->data : nullptr;
}

void ChestSystem::RemoveChest(GameDynamicModel& data, Id chestId, Id chestInventoryIndex, bool isFreeChest) {
    isFreeChest ? data.RemoveFreeChest(chestInventoryIndex) : data.RemovePlayerChest(chestInventoryIndex);
    if (auto* chests = SceneContainer().Find<IWarehouse<ChestModel>>()) chests->Unregister(chestId);
}

namespace {

using namespace GameEditorUI;

/// The buttons act on the chest that was tapped last.
class ChestsSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        using namespace ChestOperations;
        bool isFree = false;
        const ChestDynamicModel* chosen = _system->GetChest(_chest, isFree);
        const auto offers = [&](const ChestOperation& operation, const char* name) {
            return operation.Check(chosen, _clock->GetServerTime()) == ErrorCodes::ChestsNone && Button(name);
        };
        StartRow();
        if (offers(StartOpen, "Start")) _system->StartOpen(_chest, {}, WhenRefused());
        if (!isFree && offers(FinishOpen, "Finish")) _system->FinishOpen(_chest, _index, TellPrizes(), WhenRefused());
        if (isFree && offers(FinishOpenFree, "Finish free"))
            _system->FinishOpenFree(_chest, TellPrizes(), WhenRefused());
        if (offers(OpenInstantly, "Open now")) _system->OpenInstantly(_chest, _index, TellPrizes(), WhenRefused());
        if (offers(FinishOpenInstantly, "Finish now"))
            _system->FinishOpenInstantly(_chest, _index, TellPrizes(), WhenRefused());
        EndRow();
        const ResourcesWarehouse resources = _system->Resources();
        for (const auto* table : {&_data->playerChests, &_data->freeChests})
            for (const auto& [index, record] : *table)
                if (const ChestModel* chest = _chests->Find(record.id)) DrawChest(index, *chest, resources);
    }

private:
    void DrawChest(const std::string& index, const ChestModel& chest, const ResourcesWarehouse& resources) {
        const std::string& id = chest.data.id;
        const bool isTapped = Button(fmt::format("{}, {}{}", id, chest.Template.name, id == _chest ? ", chosen" : ""));
        if (isTapped || _chest.empty()) {
            _chest = id;
            _index = index;
        }
        const engine::TimeSpan left = _system->GetOpenTimeLeft(chest);
        const char* state = chest.data.isOpening ? "opens in" : "takes";
        Label(left.count() <= 0 ? _data->GetFreeChest(index) ? "free, can be opened" : "can be opened"
                                : fmt::format("{} {}, or {} {}", state, ToShortReadableTime(left),
                                              PremiumFor(left, resources), resources.GetPremiumId()));
    }

    ChestSystem::OnChestError WhenRefused() {
        answer.clear();
        return [self = engine::Ref(*this), chest = _chest](int code) {
            if (self) self->Tell(chest, code);
        };
    }

    engine::Injected<ChestSystem> _system;
    engine::Injected<GameDynamicModel> _data;
    engine::Injected<IWarehouse<ChestModel>> _chests;
    engine::Injected<ServerTimeController> _clock;
    std::string _chest, _index;
};

void FillChests(engine::Container& container) {
    auto& chests = container.Get<IWarehouse<ChestModel>>();
    auto& data = container.Get<GameDynamicModel>();
    for (auto* table : {&data.playerChests, &data.freeChests})
        for (auto& [index, record] : *table) {
            const ChestStaticModel* known = container.Get<GameStaticModel>().chests.Find(record.templateId);
            if (known && !chests.Find(record.id))
                chests.Register(record.id, engine::MakeOwned<ChestModel>(record, *known));
        }
}

} // namespace

const engine::Installer chests("DIChestInstaller", [](engine::Container& container) {
    container.Bind<IWarehouse<ChestModel>>().To<ChestWarehouse>();
    container.Bind<ChestSystem>().To<ChestSystem>();
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Chests, &FillChests);
    container.Bind<engine::Each<ServiceSection>>().To<ChestsSection>("Chests");
});

} // namespace game::kit

#pragma once

#include <string>

#include "framework/message_bus.h"
#include "game/gamedata/quillan_game_models.h"

/// Now and then somebody has something for the player, who only has to watch a short video.
namespace game {

class CitySystem;
class CriminalCasesSystem;
class MoneyBalanceCalculatorService;
class UIFxService;
class WorldFxService;
class ZoneCellController;
class ZonesSystem;
struct ICameraService;
struct ICardsSystem;
struct IRotatingEventsService;
struct ISaveService;
struct ISoundService;
struct ITutorialService;

/// An offer can be taken now, or no longer can.
struct OfferBusEvent : IMessageBusEvent {};

/// A value between two neighbouring points, or the last point itself; each gap is as likely as that point.
float PickBetween(const std::vector<float>& points);

/// One offer at a time: it waits for its moment, then the HUD shows it until it is taken or turned down, and the next
/// one begins to wait.
class OfferService : public engine::Object {
public:
    enum class Stage { None, Waiting, Available, Claimed, Dismissed };

    Stage CurrentStage() const { return _stage; }
    /// Not in a live event's city in its last minutes: a visitor there waits until the player is home.
    bool IsAvailable() const;
    /// As the player reads it. What they read last is what they get.
    virtual std::string DescribeReward() = 0;

    /// For a video that was watched.
    void Claim();
    void Dismiss();

    /// In a city. An offer that there is already stays.
    virtual void Begin(int cityLevel) = 0;
    void Tick(float deltaTime);

protected:
    /// As the log calls it.
    explicit OfferService(const char* name) : _name(name) {}

    /// The city's record; null if nobody comes there.
    template <class Record>
    const Record* BeginWith(const GameStaticModel::Table<Record>& records, int cityLevel);
    float PickReward() const { return PickBetween(_record->reward); }

private:
    virtual bool CanCreateFirst() const { return true; }
    virtual void Prepare() = 0;
    virtual void Give() = 0;
    void Create();
    void Enter(Stage stage, const char* what);

    const char* _name;
    const OfferStaticModel* _record = nullptr; ///< null where nobody comes
    Stage _stage = Stage::None;
    float _delay = 0;
    double _timeElapsed = 0; ///< of this offer; before the first one, in this city

    engine::Injected<IMessageBus> _messageBus;
    engine::Injected<ISaveService> _saveService;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

/// A visitor with money to spare: what the station earns in some hours.
class VipService final : public OfferService {
public:
    VipService() : OfferService("Vip") {}

    /// Another sum each time.
    std::string DescribeReward() override;
    void Begin(int cityLevel) override;

private:
    void Prepare() override { _moneyReward = 0; }
    void Give() override;

    double _moneyReward = 0; ///< as last shown

    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<MoneyBalanceCalculatorService> _moneyBalance;
    engine::Injected<ICardsSystem> _cardsSystem;
    engine::Injected<UIFxService> _uiFxService;
};

/// An informant who knows where to find some culprits. They fill a share of the free places in the cells.
class TipService final : public OfferService {
public:
    TipService() : OfferService("Tip") {}

    std::string DescribeReward() override;
    void Begin(int cityLevel) override;

private:
    bool CanCreateFirst() const override;
    void Prepare() override;
    void Give() override;
    /// Those that are built, without the wanted criminals' own.
    std::vector<ZoneCellController*> Cells() const;
    void ShowCulprits(const ZoneCellController& cell) const;

    const TipStaticModel* _tip = nullptr;
    int _criminalsToRewardCount = 0;

    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<MoneyBalanceCalculatorService> _moneyBalance;
    engine::Injected<ICardsSystem> _cardsSystem;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<CriminalCasesSystem> _criminalCases;
    engine::Injected<ITutorialService> _tutorialService;
    engine::Injected<ISoundService> _soundService;
    engine::Injected<ICameraService> _cameraService;
    engine::Injected<WorldFxService> _worldFxService;
};

} // namespace game

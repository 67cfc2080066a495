#include "game/cards/cards_system.h"
#include "game/people/people_system.h"
#include "game/people/workers/worker.h"

namespace game {
namespace {

/// A special worker: there is only one of each. Their own card makes them better.
class SpecialWorkerController final : public WorkerController {
public:
    using WorkerController::WorkerController;

private:
    float SpeedBonus() const override { return _cardsSystem->Bonus(model.quillanStaticModel.id); }
    int MaxTransportPoints() const override {
        const bool hasMoreHands = model.type.name == "EventIntern01";
        return WorkerController::MaxTransportPoints() + (hasMoreHands ? static_cast<int>(SpeedBonus()) : 0);
    }

    engine::Injected<ICardsSystem> _cardsSystem;
};

const auto specialWorkerClass = PeopleClass::Of<SpecialWorkerController>(PeopleKind::SpecialWorker);

} // namespace
} // namespace game

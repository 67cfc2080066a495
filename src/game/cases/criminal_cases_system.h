#pragma once

#include "engine/base/registry.h"
#include "engine/machine/by_id.h"
#include "engine/record/json.h"
#include "game/cases/criminal_case.h"
#include "game/game_system.h"

namespace game {

class CitySystem;
class QuillanGameStaticModel;

/// All open cases.
class CriminalCasesSystem final : public engine::Object,
                                  public engine::Registry<int, CriminalCaseController>,
                                  public GamePart<CriminalCasesSystem> {
public:
    /// Null, with an error in the log, if there are no such crimes in this city. It lies nowhere yet.
    CriminalCaseController* Create(CriminalCaseType type);
    /// Of a type that every city has.
    CriminalCaseController* CreateRandom();
    void Remove(int id);

    /// What this city's game data says of a type; null if nothing.
    const CriminalCaseStaticModel* FindStaticModel(CriminalCaseType type) const;

    void Initialize() override { _lastGeneratedId = _solvedAndGone = _dropped = 0; }
    void Dispose() override;

private:
    void OnMade() override;
    void Report(engine::Json& report);

    int _lastGeneratedId = 0;
    int _solvedAndGone = 0;
    int _dropped = 0;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<engine::Container> _container;
};

} // namespace game

template <>
struct engine::ById<game::CriminalCaseController> {
    game::CriminalCaseController* Find(int id) const { return _criminalCases->Find(id); }
    static int IdOf(const game::CriminalCaseController& criminalCase) { return criminalCase.model.id; }
    static constexpr char missing[] = "No criminal case with id {} found. ({})";
    Injected<game::CriminalCasesSystem> _criminalCases;
};

#pragma once

#include "engine/base/registry.h"
#include "engine/machine/by_id.h"
#include "engine/record/json.h"
#include "game/game_system.h"
#include "game/people/person.h"

namespace game {

class QuillanGameStaticModel;

/// Everybody in the game.
class PeopleSystem final : public engine::Object,
                           public engine::Registry<int, PeopleQuillanController>,
                           public GamePart<PeopleSystem> {
public:
    /// Somebody new, who isn't in the world yet; their class follows from the type in their record. Null, with an error
    /// in the log, if the game data doesn't know it. Whoever asks spawns them.
    PeopleQuillanController* Create(const std::string& templateId);

    void Dispose() override;
    void Tick(float deltaTime) override;

private:
    void OnMade() override;
    void Report(engine::Json& people);
    const PeopleQuillanStaticModel* FindStaticModel(const std::string& id) const;

    int _lastGeneratedId = 0;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<engine::Container> _container;
};

/// Says which class a kind of people is. Stands once beside the class, which is made from an id and a record:
///
///     const auto worker = PeopleClass::Of<WorkerController>(PeopleKind::Worker);
class PeopleClass {
public:
    using Make = engine::Owned<PeopleQuillanController> (*)(engine::Container&, int, const PeopleQuillanStaticModel&);

    template <class Person>
    static PeopleClass Of(PeopleKind kind) {
        return {kind, [](engine::Container& container, int id, const PeopleQuillanStaticModel& staticModel) {
                    return engine::Owned<PeopleQuillanController>(container.Make<Person>(id, staticModel));
                }};
    }
    /// Null if there is none yet.
    static Make Find(PeopleKind kind);

private:
    PeopleClass(PeopleKind kind, Make make);
};

} // namespace game

/// Whoever is gone is no error: people leave whenever they like.
template <std::derived_from<game::PeopleQuillanController> Person>
struct engine::ById<Person> {
    Person* Find(int id) const { return _people->Find<Person>(id); }
    static int IdOf(const Person& person) { return person.model.id; }
    Injected<game::PeopleSystem> _people;
};

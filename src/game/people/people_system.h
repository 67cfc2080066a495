#pragma once

#include "engine/base/ordered_map.h"
#include "engine/machine/by_id.h"
#include "engine/record/json.h"
#include "game/game_system.h"
#include "game/people/person.h"

namespace game {

class QuillanGameStaticModel;

/// Everybody in the game, by id and in the order in which they came.
class PeopleSystem final : public engine::Object, public GamePart<PeopleSystem> {
public:
    /// Somebody new, who isn't in the world yet; their class follows from the type in their record. Null, with an error
    /// in the log, if the game data doesn't know it. Whoever asks spawns them.
    PeopleQuillanController* Create(const std::string& templateId);
    /// Frees all they hold. Nothing happens if there is nobody of that id.
    void Remove(int id);

    /// Null if there is nobody of that id and class.
    template <class Person = PeopleQuillanController>
    Person* Find(int id) const {
        const auto* found = peopleInScene.Find(id);
        return found ? dynamic_cast<Person*>(found->get()) : nullptr;
    }
    /// All of a class that pass.
    template <class Person = PeopleQuillanController, class Filter>
    std::vector<Person*> FindAll(Filter&& filter) const {
        std::vector<Person*> found;
        for (const auto& [id, person] : peopleInScene)
            if (auto* match = dynamic_cast<Person*>(person.get()); match && filter(*match)) found.push_back(match);
        return found;
    }
    /// Null if nobody passes.
    template <class Person = PeopleQuillanController, class Filter>
    Person* FindFirst(Filter&& filter) const {
        for (const auto& [id, person] : peopleInScene)
            if (auto* match = dynamic_cast<Person*>(person.get()); match && filter(*match)) return match;
        return nullptr;
    }

    void Dispose() override;
    void Tick(float deltaTime) override;

private:
    void OnMade() override;
    void Report(engine::Json& people);
    const PeopleQuillanStaticModel* FindStaticModel(const std::string& id) const;

    engine::OrderedMap<int, engine::Owned<PeopleQuillanController>> peopleInScene;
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

#pragma once

#include <memory>
#include <string>
#include <vector>

namespace engine {
class Line;
class MachineFile;
} // namespace engine

namespace game {

enum class SlotType;

/// Which class somebody belongs to.
enum class PeopleKind { None, Citizen, Criminal, Worker, SpecialWorker, SpecialCriminal, EventSpecialCriminal };

/// The models of one type of people or vehicles: "citizen 16", "vip 50money 100money", "vehicles/ patrol".
struct Looks {
    Looks() = default;
    explicit Looks(engine::Line& line);
    std::string prefix;
    std::vector<std::string> suffixes;
};

/// What somebody is: a row of data/settings/people.txt. Whoever means a certain type compares its name.
struct PeopleType {
    std::string name;
    PeopleKind kind = PeopleKind::None;
    std::shared_ptr<const engine::MachineFile> machine; ///< how they behave
    Looks looks;
    SlotType place{}; ///< at which they are at home; Unknown: nowhere
    std::string department;

    /// By its name, spelt exactly; "Criminal" stands for all that begin with "Criminal_". Others are Unknown, of no
    /// kind, with a line in the log.
    static const PeopleType& Of(std::string_view name);
    static const std::vector<PeopleType>& All();
};

} // namespace game

#pragma once

#include <map>
#include <memory>

#include "engine/machine/action.h"
#include "engine/text/content.h"

/// What machines may call, from data/machines/actions.txt, whose head explains its lines.
namespace engine {

struct Parameter {
    Parameters::Kind kind;
    std::string type;
    std::string name;
    std::optional<std::string> fallback; ///< as the text of a machine would give it
    bool isOwn = false;                  ///< given by name only, else bound to the variable that is its fallback
    std::optional<int> (*valueOf)(std::string_view name) = nullptr; ///< of an enumeration that the code knows
};

struct Signature {
    enum class Ends { Now, Later, Walks, Never };

    std::string name;
    Ends ends;
    std::vector<Parameter> parameters;
    int line;
    /// The code behind it. Null if there is none that fits, and then `trouble` says why.
    const ActionType* type = nullptr;
    std::string trouble;

    void ReportTrouble() const;
};

class Vocabulary {
public:
    static constexpr const char* path = "machines/actions.txt";

    /// Read at first use.
    static std::shared_ptr<const Vocabulary> Get();
    static void Forget();

    const std::map<std::string, Signature, std::less<>>& Actions() const { return _actions; }
    /// The names of an enumeration's values; null if there is none.
    const std::vector<std::string>* Enumeration(std::string_view type) const;
    /// Whether the program sends this event by itself.
    bool IsSent(std::string_view event) const;

private:
    Vocabulary();
    Signature ReadSignature(std::string_view name, Line& line, const std::vector<Parameter>& own) const;
    void FindCode(Signature& signature) const;

    std::map<std::string, std::vector<std::string>, std::less<>> _enumerations;
    std::map<std::string, Signature, std::less<>> _actions;
    std::vector<std::string> _sent;
};

/// The parts of a text between these marks, without the blanks around them. Marks in quotes, in brackets and in the
/// arrow -> don't count. An empty text has one empty part.
std::vector<std::string_view> Split(std::string_view text, char mark);

} // namespace engine

#include "engine/machine/trace_log.h"

#include "engine/base/log.h"

namespace engine {
namespace {

const std::string& NameOf(const Machine& teller) {
    return teller.label.empty() ? teller.Host().Name() : teller.label;
}

/// Texts and ids are worth telling.
std::string Written(const MachineFile::Variable& variable, const Value& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    const int* number = variable.name.ends_with("Id") ? std::get_if<int>(&value) : nullptr;
    return number && *number != 0 ? std::to_string(*number) : "";
}

} // namespace

TraceLog& TraceLog::The() {
    static TraceLog traceLog;
    return traceLog;
}

void TraceLog::Add(const Machine& teller, std::string_view what, std::string_view more) {
    if (!log::IsTraced(NameOf(teller)) && !log::IsTraced(teller.File()->Name())) return;
    if (log::IsTraced("steps"))
        return log::Traced("{:8.1f} {:22} {} {}", Clock::The().Played(), NameOf(teller), what, more);
    if (_teller != &teller) Tell(); // what one does to another comes in between
    _teller = teller;
    _text += fmt::format("{}{}{}{}", _text.empty() ? "" : " ", what, more.empty() ? "" : " ", more);
}

void TraceLog::End(const Machine& teller, const State* before) {
    if (_teller != &teller) return;
    const bool isNews = teller.CurrentState() != before || _text.find("(dropped)") != std::string::npos;
    if (!isNews) _text.clear();
    Tell();
}

void TraceLog::Tell() {
    if (_teller && !_text.empty())
        log::Traced("{:8.1f} {:22} {}{}", Clock::The().Played(), NameOf(*_teller), _text, News(*_teller));
    _teller = nullptr;
    _text.clear();
}

/// What it didn't know when it last told something.
std::string TraceLog::News(const Machine& teller) {
    std::erase_if(_told, [](const auto& memory) { return !memory.second.whose; });
    Memory& memory = _told[&teller];
    const auto& variables = teller.File()->Variables();
    const bool isKnown = memory.whose && memory.variables.size() == variables.size();
    std::string news;
    for (size_t i = 0; i < variables.size(); ++i) {
        const std::string now = Written(variables[i], teller.Variables()[i]);
        const std::string before = Written(variables[i], isKnown ? memory.variables[i] : variables[i].initial);
        if (!now.empty() && now != before)
            news += fmt::format("{}{} {}", news.empty() ? "   " : ", ", variables[i].name, now);
    }
    memory = {teller, teller.Variables()};
    return news;
}

} // namespace engine

#include "engine/machine/vocabulary.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/parse.h"

namespace engine {
namespace {

std::shared_ptr<const Vocabulary>& Known() {
    static std::shared_ptr<const Vocabulary> known;
    return known;
}

Parameter ReadParameter(const Line& at, std::string_view text) {
    Line line(std::make_shared<const std::string>(at.File()), at.Number(), text);
    Parameter parameter;
    if (line.Take("event")) {
        parameter.kind = Parameters::Kind::Event;
        parameter.type = "event";
    } else {
        parameter.kind = line.Take("out") ? Parameters::Kind::Out : Parameters::Kind::In;
        if (parameter.kind == Parameters::Kind::In && !line.Take("in")) line.Fail("in, out or event is missing");
        parameter.type = line.Word("a type");
    }
    parameter.name = line.Word("a name");
    if (line.Take("="))
        parameter.fallback = line.Rest();
    else
        line.End();
    return parameter;
}

std::string Described(Parameters::Kind kind, std::string_view type, std::string_view name) {
    if (kind == Parameters::Kind::Event) return fmt::format("event {}", name);
    return fmt::format("{} {} {}", kind == Parameters::Kind::In ? "in" : "out", type, name);
}

/// The code may take an object, or objects, by their names.
bool Fits(std::string_view inCode, std::string_view inText) {
    return inCode == inText || (inCode == "string" && inText == "object") ||
           (inCode == "strings" && inText == "objects");
}

} // namespace

std::vector<std::string_view> Split(std::string_view text, char mark) {
    std::vector<std::string_view> parts;
    int depth = 0;
    bool quoted = false;
    size_t begin = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == '"') quoted = !quoted;
        if (quoted) continue;
        if (c == '(' || c == '[') ++depth;
        if (c == ')' || c == ']') --depth;
        if (c != mark || depth != 0 || (c == '>' && i > 0 && text[i - 1] == '-')) continue;
        parts.push_back(Trimmed(text.substr(begin, i - begin)));
        begin = i + 1;
    }
    parts.push_back(Trimmed(text.substr(begin)));
    return parts;
}

void Signature::ReportTrouble() const {
    if (!trouble.empty()) ReportContent(ContentError(Vocabulary::path, line, trouble));
}

std::shared_ptr<const Vocabulary> Vocabulary::Get() {
    if (!Known()) Known() = std::shared_ptr<const Vocabulary>(new Vocabulary);
    return Known();
}

void Vocabulary::Forget() {
    Known().reset();
}

Vocabulary::Vocabulary() {
    std::vector<Parameter> own;
    ReadRows(path, [&](Line& line) {
        const std::string word(line.Word("a name"));
        if (word == "enum") {
            auto& names = _enumerations[std::string(line.Word("a name"))];
            while (!line.AtEnd()) names.emplace_back(line.Word("a value"));
        } else if (word == "sent") {
            while (!line.AtEnd()) _sent.emplace_back(line.Word("an event"));
        } else if (word == "own") {
            own.clear();
            if (line.Take("-")) return;
            own.push_back(ReadParameter(line, line.Rest()));
            own.back().isOwn = true;
        } else if (!_actions.emplace(word, ReadSignature(word, line, own)).second) {
            line.Fail(fmt::format("{} has a line already", word));
        }
    });
    for (auto& [name, signature] : _actions) FindCode(signature);
}

Signature Vocabulary::ReadSignature(std::string_view name, Line& line, const std::vector<Parameter>& own) const {
    const auto ends = line.Value<Signature::Ends>("now, later, walks or never");
    Signature signature{std::string(name), ends, own, line.Number()};
    if (line.AtEnd()) return signature;
    for (const std::string_view part : Split(line.Rest(), ','))
        signature.parameters.push_back(ReadParameter(line, part));
    return signature;
}

void Vocabulary::FindCode(Signature& signature) const {
    const ActionType* type = ActionType::Find(signature.name);
    if (!type) {
        signature.trouble = fmt::format("there is no code for {}", signature.name);
        return;
    }
    std::vector<Parameters::Declared> declared;
    Parameters parameters(declared);
    type->make()->List(parameters);
    // Nobody has to want the answer of a function
    while (declared.size() > signature.parameters.size() && declared.back().kind != Parameters::Kind::In &&
           declared.back().name.empty())
        declared.pop_back();
    if (declared.size() != signature.parameters.size()) {
        signature.trouble = fmt::format("{} has {} parameters here and {} in the code", signature.name,
                                        signature.parameters.size(), declared.size());
        return;
    }
    for (size_t i = 0; i < declared.size(); ++i) {
        Parameter& here = signature.parameters[i];
        Parameters::Declared& inCode = declared[i];
        if (inCode.name.empty()) inCode.name = here.name;
        if (inCode.kind != here.kind || inCode.name != here.name || !Fits(inCode.type, here.type)) {
            signature.trouble = fmt::format("{}: \"{}\" is \"{}\" in the code", signature.name,
                                            Described(here.kind, here.type, here.name),
                                            Described(inCode.kind, inCode.type, inCode.name));
            return;
        }
        here.valueOf = inCode.valueOf;
        const auto* names = here.valueOf ? Enumeration(here.type) : nullptr;
        for (const std::string& name : names ? *names : std::vector<std::string>()) {
            if (here.valueOf(name)) continue;
            signature.trouble = fmt::format("{} has no {} in the code", here.type, name);
            return;
        }
    }
    signature.type = type;
}

const std::vector<std::string>* Vocabulary::Enumeration(std::string_view type) const {
    const auto found = _enumerations.find(type);
    return found == _enumerations.end() ? nullptr : &found->second;
}

bool Vocabulary::IsSent(std::string_view event) const {
    return std::any_of(_sent.begin(), _sent.end(), [event](std::string_view sent) {
        return sent.ends_with('*') ? event.starts_with(sent.substr(0, sent.size() - 1)) : event == sent;
    });
}

} // namespace engine

#pragma once

#include <functional>

#include "engine/inject/container.h"
#include "engine/record/fields.h"
#include "engine/text/content.h"

/// Records in authored text files: a member a line, its value the words after it, or the deeper lines below it.
///
///     maxMinimizedDuration 60
///     scenes
///         - sceneName Start id 0
///         - sceneName Game id 1
namespace engine {

/// Turns the words of lines into values. Deeper indentation belongs to the line above.
struct WordReader {
    std::vector<Line> lines;
    size_t at = 0;

    bool Below(int indent) const { return at < lines.size() && lines[at].Indent() > indent; }
    static void AddWords(Line& line, Json::Array& words);
    void AddDeeper(int indent, Json::Array& words);
};

namespace detail {
void ReadMembers(const std::string& path, const std::function<void(const Json&)>& read);
std::string SettingsPath(std::string_view type);
} // namespace detail

/// Fills a record from a file below the data folder. What can't be used is reported with its line; the rest holds.
template <Listed T>
void ReadFileInto(const std::string& path, T& record) {
    detail::ReadMembers(path, [&record](const Json& member) { Read(member, record); });
}

/// A record whose defaults stand in the code and whose values stand in data/settings/, in a file named like its type:
///
///     struct KernelSettings : Settings<KernelSettings> { … };    // settings/KernelSettings.txt
///     container.Bind<KernelSettings>().To<KernelSettings>();
template <class T>
struct Settings : Object, Authored {
protected:
    void OnMade() override { ReadFileInto(detail::SettingsPath(TypeName<T>()), static_cast<T&>(*this)); }
};

} // namespace engine

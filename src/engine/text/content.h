#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/record/enum_names.h"

/// Reading authored text files: one statement a line, `#` starts a comment, an error names file, line and reason.
namespace engine {

/// Something authored can't be used as it stands.
class ContentError : public std::runtime_error {
public:
    ContentError(std::string file, int line, std::string_view reason);
    std::string file;
    int line; ///< 0: the file as a whole
};

/// Logs a content error once and counts it. The game goes on with a visible marker; checks and tests fail by the count.
void ReportContent(const ContentError& error);
/// How many different content errors were reported since the start or the last reset.
int ReportedContentErrors();
void ForgetContentErrors();

/// One line of a text file, taken apart word by word. Texts in double quotes are one word without their quotes.
class Line {
public:
    Line(std::shared_ptr<const std::string> file, int number, std::string_view text);

    const std::string& File() const { return *_file; }
    int Number() const { return _number; }
    /// How many blanks the line starts with.
    int Indent() const { return _indent; }

    bool AtEnd() const { return _next >= _words.size(); }
    /// The next word without taking it; empty at the end.
    std::string_view Peek() const { return AtEnd() ? std::string_view() : std::string_view(_words[_next].text); }
    /// True if the next word is this one, which is then taken.
    bool Take(std::string_view word);
    /// Takes a word; at the end it is an error that names what was wanted.
    std::string_view Word(std::string_view wanted);
    float Number(std::string_view wanted);
    int Integer(std::string_view wanted);
    /// Takes the next word if it is a number.
    std::optional<float> MaybeNumber();
    /// Takes the name of an enumeration's value.
    template <class E>
    E Value(std::string_view wanted) {
        const std::string_view word = Word(wanted);
        if (const auto value = EnumValue<E>(word)) return *value;
        Fail(std::string(wanted).append(" expected, not ").append(word));
    }
    bool NextIsQuoted() const { return !AtEnd() && _words[_next].quoted; }
    /// The rest of the line as it was written.
    std::string_view Rest() const;
    /// From its first word on again, for a line that is kept and read several times.
    void Restart() { _next = 0; }
    /// It is an error if words are left.
    void End() const;

    [[noreturn]] void Fail(std::string_view reason) const;

private:
    struct Piece {
        std::string text;
        size_t at;
        bool quoted;
    };
    std::shared_ptr<const std::string> _file;
    int _number;
    int _indent = 0;
    std::string _text;
    std::vector<Piece> _words;
    size_t _next = 0;
};

/// While it stands, this is the line that is being read. Whatever it names that doesn't exist is reported there.
class ReadingLine {
public:
    explicit ReadingLine(const Line& line) : _before(std::exchange(_current, &line)) {}
    ~ReadingLine() { _current = _before; }
    ReadingLine(const ReadingLine&) = delete;
    /// Null while no authored text is read.
    static const Line* Current() { return _current; }

private:
    const Line* _before;
    static inline const Line* _current = nullptr;
};

/// The lines of a text that say something, without their comments.
std::vector<Line> ReadLines(std::string_view file, std::string_view text, int firstNumber = 1);
/// The same of a file below the data folder. A file that can't be read is a ContentError.
std::vector<Line> ReadDataLines(const std::string& path);
/// Reads a table, a row a line. A row or file that can't be used is reported, and the rest holds.
void ReadRows(const std::string& path, const std::function<void(Line&)>& read);

} // namespace engine

#include "framework/text/words.h"

#include <algorithm>
#include <cctype>
#include <climits>

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/record/fields.h"

namespace game {
namespace {

std::string Turned(std::string_view text, int (*turn)(int)) {
    std::string turned(text);
    std::transform(turned.begin(), turned.end(), turned.begin(),
                   [turn](unsigned char letter) { return static_cast<char>(turn(letter)); });
    return turned;
}

template <class T>
std::vector<T> Numbers(const std::vector<std::string>& source) {
    std::vector<T> numbers(source.size());
    for (size_t i = 0; i < source.size(); ++i) engine::Codec<T>::Read(source[i], numbers[i]);
    return numbers;
}

} // namespace

std::string ToDashSeparated(std::string_view text) {
    std::string separated(text.substr(0, 1));
    for (size_t i = 1; i < text.size(); ++i) {
        const auto letter = static_cast<unsigned char>(text[i]);
        const bool isInside = i + 1 < text.size();
        if (isInside && std::isupper(letter) && std::islower(static_cast<unsigned char>(text[i - 1]))) separated += '_';
        separated += isInside && std::isspace(letter) ? '_' : text[i];
    }
    return separated;
}

std::string ToUpper(std::string_view text) {
    std::string capitals = Turned(text, std::toupper);
    // Accented and Russian letters have two bytes, in either case.
    for (size_t i = 0; i + 1 < capitals.size(); ++i) {
        char &first = capitals[i], &second = capitals[i + 1];
        const auto is = [&](std::string_view from, std::string_view to) {
            const std::string_view letter(&first, 2);
            return letter >= from && letter <= to;
        };
        if ((is("à", "þ") && !is("÷", "÷")) || is("а", "п")) {
            second = static_cast<char>(second - 0x20);
        } else if (is("р", "я")) {
            first = "Р"[0], second = static_cast<char>(second + 0x20);
        } else if (is("ё", "ё")) {
            first = "Ё"[0], second = "Ё"[1];
        }
    }
    return capitals;
}
std::string ToLower(std::string_view text) {
    return Turned(text, std::tolower);
}

std::string ToReadableId(std::string_view idUser) {
    constexpr std::string_view start = "index"; // of all ids
    if (idUser.starts_with(start)) idUser.remove_prefix(start.size());
    std::string readable;
    for (size_t i = 0; i < idUser.size(); ++i) {
        if (i > 0 && i % 4 == 0) readable += '-';
        readable += idUser[i];
    }
    return readable;
}

std::vector<int> ToIntegersArray(const std::vector<std::string>& source) {
    return Numbers<int>(source);
}
std::vector<float> ToFloatArray(const std::vector<std::string>& source) {
    return Numbers<float>(source);
}

std::string GenerateNewId() {
    return fmt::format("ID{}-{}", static_cast<int64_t>(engine::Clock::The().Utc()),
                       engine::Random::The().Int(100000, INT_MAX));
}

} // namespace game

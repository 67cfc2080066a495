#pragma once

#include <glm/vec2.hpp>
#include <string>
#include <string_view>

#include "engine/record/fields.h"

namespace engine {

/// A flat picture of data/sprites, known by its name: "icons/money". Cheap to copy and compare.
class Sprite {
public:
    /// The widths of its borders, which aren't stretched with it; all zero for a picture that is scaled as a whole.
    struct Slices {
        float left = 0, top = 0, right = 0, bottom = 0;
        bool operator==(const Slices&) const = default;
    };

    Sprite() = default;
    /// One that doesn't exist is reported and shows as a marker.
    explicit Sprite(std::string_view name);
    /// None if there is no such picture.
    static Sprite Find(std::string_view name);

    explicit operator bool() const { return _file != nullptr; }
    bool operator==(const Sprite&) const = default;

    const std::string& Name() const { return _file->name; }
    /// Below the data folder; empty for the marker.
    const std::string& Path() const { return _file->path; }
    /// As drawn in the reference of 720 to 1280.
    const glm::vec2& Size() const { return _file->size; }
    const Slices& Borders() const { return _file->slices; }
    bool IsSliced() const { return _file->slices != Slices(); }
    /// Different for each picture, never 0.
    uint32_t Number() const { return _file->number; }

private:
    struct File {
        std::string name, path;
        glm::vec2 size{0};
        Slices slices;
        uint32_t number = 1;
    };
    static const File* Load(std::string_view name);

    const File* _file = nullptr;
};

template <>
struct Codec<Sprite> {
    static void Read(const Json& from, Sprite& sprite);
    static Json Write(const Sprite& sprite, WriteOptions);
};

} // namespace engine

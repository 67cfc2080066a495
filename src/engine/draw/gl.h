#pragma once

#include <epoxy/gl.h>

#include <glm/mat4x4.hpp>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/draw/picture.h"

/// OpenGL ES 3.0 with owners for its objects. Everything here needs the window's context: call Window::Prepare first.
namespace engine {

/// Owns one object of the graphics library and frees it with `Free`, a function of that library.
template <auto& Free>
class GlObject {
public:
    GlObject() = default;
    explicit GlObject(GLuint id) : _id(id) {}
    GlObject(GlObject&& other) noexcept : _id(std::exchange(other._id, 0)) {}
    GlObject& operator=(GlObject&& other) noexcept {
        std::swap(_id, other._id);
        return *this;
    }
    ~GlObject() {
        if (!_id) return;
        if constexpr (std::is_invocable_v<decltype(Free), GLuint>)
            Free(_id);
        else
            Free(1, &_id);
    }
    GLuint Id() const { return _id; }

private:
    GLuint _id = 0;
};

class Texture {
public:
    enum class Kind {
        Colour,  ///< RGBA, a byte each
        Numbers, ///< RGBA, a float each; read with texelFetch
        Depth,   ///< compared when read: a sampler2DShadow
    };

    Texture() = default;
    Texture(Kind kind, glm::ivec2 size);

    /// Replaces a part. The data has the form that the kind says.
    void Update(glm::ivec2 at, glm::ivec2 size, const void* data);
    void Bind(int unit) const;

    explicit operator bool() const { return _id.Id() != 0; }
    GLuint Id() const { return _id.Id(); }
    glm::ivec2 Size() const { return _size; }

private:
    GlObject<glDeleteTextures> _id;
    Kind _kind = Kind::Colour;
    glm::ivec2 _size{0};
};

/// A pair of programs for the graphics chip, in GLSL ES 3.00 without the `#version` line; floats are highp. A fault
/// throws, with the name and the compiler's words.
class Shader {
public:
    Shader() = default;
    Shader(std::string name, std::string_view vertex, std::string_view fragment);

    void Use() const { glUseProgram(_program.Id()); }
    // Uniforms of the shader in use. One that the compiler left out is ignored.
    void Set(std::string_view uniform, int value) const;
    void Set(std::string_view uniform, float value) const;
    void Set(std::string_view uniform, const glm::vec2& value) const;
    void Set(std::string_view uniform, const glm::vec3& value) const;
    void Set(std::string_view uniform, const glm::vec4& value) const;
    void Set(std::string_view uniform, const glm::mat4& value) const;
    /// Binds the texture to this unit and tells the sampler.
    void Set(std::string_view sampler, const Texture& texture, int unit) const;

private:
    GLint Place(std::string_view uniform) const;

    GlObject<glDeleteProgram> _program;
    std::vector<std::pair<std::string, GLint>> _uniforms;
};

/// Vertices, indices or whatever a shader reads, in the graphics chip's memory.
class Buffer {
public:
    Buffer() = default;
    explicit Buffer(GLenum target) : _target(target) {}

    void Bind() const;
    /// For what stays: fills it once.
    template <class T>
    void Fill(std::span<const T> data) {
        Write(data.data(), data.size_bytes(), GL_STATIC_DRAW);
    }
    /// For what is new in each frame. The driver needn't wait for the last frame's use.
    template <class T>
    void Stream(std::span<const T> data) {
        Write(data.data(), data.size_bytes(), GL_STREAM_DRAW);
    }

private:
    void Write(const void* data, size_t bytes, GLenum usage);

    GlObject<glDeleteBuffers> _id;
    GLenum _target = GL_ARRAY_BUFFER;
    size_t _room = 0; // for a stream, in bytes
};

/// How a shader's inputs lie in buffers.
class VertexLayout {
public:
    void Bind() const;
    /// Input `place` has `count` numbers of this type, read from the buffer at this offset. Bytes become 0 to 1 when
    /// `scaled`, signed ones -1 to 1; `perInstance` inputs move on with each instance, not with each vertex.
    void Add(int place, const Buffer& buffer, int count, GLenum type, size_t stride, size_t offset, bool scaled = false,
             bool perInstance = false);
    /// The same for whole numbers that stay whole in the shader.
    void AddIntegers(int place, const Buffer& buffer, int count, GLenum type, size_t stride, size_t offset);
    void SetIndices(const Buffer& buffer);

private:
    mutable GlObject<glDeleteVertexArrays> _id;
};

/// What is drawn on: the window, or a picture in memory.
class Target {
public:
    /// The window, or nothing.
    Target() = default;
    /// With smooth edges if `samples` is above 1.
    explicit Target(glm::ivec2 size, int samples = 1);
    /// Draws depths only.
    explicit Target(const Texture& depth);

    void Bind() const;
    /// After drawing and before the picture is used.
    void Finish() const;
    /// What was drawn, lower edge first as everything that the graphics library draws.
    const Texture& Colour() const { return _colour; }
    Picture Read() const;

    glm::ivec2 Size() const { return _size; }
    /// Only for the window, whose size others decide.
    void SetSize(glm::ivec2 size) { _size = size; }

private:
    GlObject<glDeleteFramebuffers> _drawn, _finished;
    GlObject<glDeleteRenderbuffers> _samples, _depth;
    Texture _colour;
    glm::ivec2 _size{0};
};

} // namespace engine

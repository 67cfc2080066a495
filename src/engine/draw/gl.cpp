#include "engine/draw/gl.h"

#include <fmt/format.h>

#include <algorithm>
#include <glm/gtc/type_ptr.hpp>
#include <stdexcept>

namespace engine {

namespace {

GLuint New(void (*generate)(GLsizei, GLuint*)) {
    GLuint id = 0;
    generate(1, &id);
    return id;
}

// Texture

struct Form {
    GLenum inside, format, type;
    GLint filter;
};
Form FormOf(Texture::Kind kind) {
    switch (kind) {
        case Texture::Kind::Colour:
            return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, GL_LINEAR};
        case Texture::Kind::Numbers:
            return {GL_RGBA32F, GL_RGBA, GL_FLOAT, GL_NEAREST};
        case Texture::Kind::Depth:
            return {GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, GL_LINEAR};
    }
    throw std::logic_error("no such kind of texture");
}

} // namespace

Texture::Texture(Kind kind, glm::ivec2 size) : _id(New(glGenTextures)), _kind(kind), _size(size) {
    const Form form = FormOf(kind);
    glBindTexture(GL_TEXTURE_2D, _id.Id());
    glTexStorage2D(GL_TEXTURE_2D, 1, form.inside, size.x, size.y);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, form.filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, form.filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    if (kind == Kind::Depth) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
}

void Texture::Update(glm::ivec2 at, glm::ivec2 size, const void* data) {
    const Form form = FormOf(_kind);
    glBindTexture(GL_TEXTURE_2D, _id.Id());
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, at.x, at.y, size.x, size.y, form.format, form.type, data);
}

void Texture::Bind(int unit) const {
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    glBindTexture(GL_TEXTURE_2D, _id.Id());
}

// Shader

namespace {

void Attach(GLuint program, const std::string& name, GLenum kind, std::string_view text) {
    constexpr std::string_view head =
        "#version 300 es\nprecision highp float; precision highp int; precision highp sampler2D; "
        "precision highp sampler2DShadow;\n#line 1\n";
    const GLuint shader = glCreateShader(kind);
    const char* texts[] = {head.data(), text.data()};
    const GLint lengths[] = {static_cast<GLint>(head.size()), static_cast<GLint>(text.size())};
    glShaderSource(shader, 2, texts, lengths);
    glCompileShader(shader);
    GLint works = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &works);
    if (!works) {
        char words[1024] = {};
        glGetShaderInfoLog(shader, sizeof words - 1, nullptr, words);
        glDeleteShader(shader);
        throw std::runtime_error(
            fmt::format("shader {}, {} part: {}", name, kind == GL_VERTEX_SHADER ? "vertex" : "fragment", words));
    }
    glAttachShader(program, shader);
    glDeleteShader(shader); // once the program lets go of it
}

} // namespace

Shader::Shader(std::string name, std::string_view vertex, std::string_view fragment) : _program(glCreateProgram()) {
    const GLuint program = _program.Id();
    Attach(program, name, GL_VERTEX_SHADER, vertex);
    Attach(program, name, GL_FRAGMENT_SHADER, fragment);
    glLinkProgram(program);
    GLint works = 0, count = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &works);
    if (!works) {
        char words[1024] = {};
        glGetProgramInfoLog(program, sizeof words - 1, nullptr, words);
        throw std::runtime_error(fmt::format("shader {}: {}", name, words));
    }
    glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; ++i) {
        char uniform[128] = {};
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(program, static_cast<GLuint>(i), sizeof uniform, nullptr, &size, &type, uniform);
        _uniforms.emplace_back(uniform, glGetUniformLocation(program, uniform));
    }
}

GLint Shader::Place(std::string_view uniform) const {
    const auto found =
        std::ranges::find(_uniforms, uniform, [](const auto& known) { return std::string_view(known.first); });
    return found == _uniforms.end() ? -1 : found->second;
}
void Shader::Set(std::string_view uniform, int value) const {
    glUniform1i(Place(uniform), value);
}
void Shader::Set(std::string_view uniform, float value) const {
    glUniform1f(Place(uniform), value);
}
void Shader::Set(std::string_view uniform, const glm::vec2& value) const {
    glUniform2fv(Place(uniform), 1, glm::value_ptr(value));
}
void Shader::Set(std::string_view uniform, const glm::vec3& value) const {
    glUniform3fv(Place(uniform), 1, glm::value_ptr(value));
}
void Shader::Set(std::string_view uniform, const glm::vec4& value) const {
    glUniform4fv(Place(uniform), 1, glm::value_ptr(value));
}
void Shader::Set(std::string_view uniform, const glm::mat4& value) const {
    glUniformMatrix4fv(Place(uniform), 1, GL_FALSE, glm::value_ptr(value));
}
void Shader::Set(std::string_view sampler, const Texture& texture, int unit) const {
    texture.Bind(unit);
    Set(sampler, unit);
}

// Buffer

void Buffer::Bind() const {
    glBindBuffer(_target, _id.Id());
}

void Buffer::Write(const void* data, size_t bytes, GLenum usage) {
    if (!_id.Id()) _id = GlObject<glDeleteBuffers>(New(glGenBuffers));
    glBindVertexArray(0); // or the layout that was used last would take these as its indices
    Bind();
    if (usage == GL_STATIC_DRAW) {
        glBufferData(_target, static_cast<GLsizeiptr>(bytes), data, usage);
        return;
    }
    if (bytes > _room) _room = bytes + bytes / 2; // to grow without a new block each frame
    glBufferData(_target, static_cast<GLsizeiptr>(_room), nullptr, usage);
    glBufferSubData(_target, 0, static_cast<GLsizeiptr>(bytes), data);
}

// VertexLayout

void VertexLayout::Bind() const {
    if (!_id.Id()) _id = GlObject<glDeleteVertexArrays>(New(glGenVertexArrays));
    glBindVertexArray(_id.Id());
}

void VertexLayout::Add(int place, const Buffer& buffer, int count, GLenum type, size_t stride, size_t offset,
                       bool scaled, bool perInstance) {
    Bind();
    buffer.Bind();
    const auto input = static_cast<GLuint>(place);
    glEnableVertexAttribArray(input);
    glVertexAttribPointer(input, count, type, scaled, static_cast<GLsizei>(stride), reinterpret_cast<void*>(offset));
    glVertexAttribDivisor(input, perInstance);
}

void VertexLayout::AddIntegers(int place, const Buffer& buffer, int count, GLenum type, size_t stride, size_t offset) {
    Bind();
    buffer.Bind();
    const auto input = static_cast<GLuint>(place);
    glEnableVertexAttribArray(input);
    glVertexAttribIPointer(input, count, type, static_cast<GLsizei>(stride), reinterpret_cast<void*>(offset));
}

void VertexLayout::SetIndices(const Buffer& buffer) {
    Bind();
    buffer.Bind();
}

// Target

namespace {

GlObject<glDeleteFramebuffers> NewFramebuffer() {
    GlObject<glDeleteFramebuffers> made(New(glGenFramebuffers));
    glBindFramebuffer(GL_FRAMEBUFFER, made.Id());
    return made;
}

GlObject<glDeleteRenderbuffers> AddRenderbuffer(GLenum place, GLenum format, glm::ivec2 size, int samples) {
    GlObject<glDeleteRenderbuffers> made(New(glGenRenderbuffers));
    glBindRenderbuffer(GL_RENDERBUFFER, made.Id());
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples > 1 ? samples : 0, format, size.x, size.y);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, made.Id());
    return made;
}

} // namespace

Target::Target(glm::ivec2 size, int samples) : _colour(Texture::Kind::Colour, size), _size(size) {
    GLint most = 1;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    samples = std::min(samples, most);
    if (samples > 1) {
        _finished = NewFramebuffer();
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _colour.Id(), 0);
    }
    _drawn = NewFramebuffer();
    if (samples > 1)
        _samples = AddRenderbuffer(GL_COLOR_ATTACHMENT0, GL_RGBA8, size, samples);
    else
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _colour.Id(), 0);
    _depth = AddRenderbuffer(GL_DEPTH_STENCIL_ATTACHMENT, GL_DEPTH24_STENCIL8, size, samples);
}

Target::Target(const Texture& depth) : _drawn(NewFramebuffer()), _size(depth.Size()) {
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth.Id(), 0);
}

void Target::Bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, _drawn.Id());
    glViewport(0, 0, _size.x, _size.y);
}

void Target::Finish() const {
    if (!_finished.Id()) return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _drawn.Id());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _finished.Id());
    glBlitFramebuffer(0, 0, _size.x, _size.y, 0, 0, _size.x, _size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

Picture Target::Read() const {
    Finish();
    glBindFramebuffer(GL_FRAMEBUFFER, _finished.Id() ? _finished.Id() : _drawn.Id());
    Picture picture(_size);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, _size.x, _size.y, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    for (int y = 0; y < _size.y / 2; ++y)
        std::swap_ranges(picture.At(0, y), picture.At(0, y) + _size.x * 4, picture.At(0, _size.y - 1 - y));
    return picture;
}

} // namespace engine

#pragma once

#include "engine/base/object.h"

namespace game {

/// How loud a kind of sound is, from 0 to 1, and whether the player muted it for good.
struct IVolume {
    virtual ~IVolume() = default;
    virtual bool IsMuted() const = 0;
    /// When the sound comes back, its volume is 1.
    virtual void SetMuted(bool isMuted) = 0;
    virtual float Volume() const = 0;
    /// Until somebody sets it again or the program ends; while muted it stays 0.
    virtual void SetVolume(float volume) = 0;
};

namespace detail {
float SavedVolume(const char* attribute);
void SaveVolume(const char* attribute, float volume);
void SetMixerVolume(const char* attribute, float volume);
} // namespace detail

/// The volume of a service. The attribute names both the preference and the mixer's group.
template <class Service>
class WithVolume : public engine::Object, public Service {
public:
    bool IsMuted() const override { return SavedVolume() <= 0; }
    void SetMuted(bool isMuted) override {
        detail::SaveVolume(_attribute, isMuted ? 0.0f : 1.0f);
        SetVolume(1);
    }
    float Volume() const override { return _volume; }
    void SetVolume(float volume) override {
        _volume = IsMuted() ? 0 : volume;
        detail::SetMixerVolume(_attribute, _volume);
    }

protected:
    explicit WithVolume(const char* attribute) : _attribute(attribute) {}
    void OnMade() override { SetVolume(SavedVolume()); }
    float SavedVolume() const { return detail::SavedVolume(_attribute); }

private:
    const char* _attribute;
    float _volume = 0;
};

} // namespace game

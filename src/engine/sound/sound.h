#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/scene_object.h"

/// Sound, with or without a device: whether something plays is told by the Clock, so the game runs the same in silence.
namespace engine {

/// A recording: data/sounds/NAME.ogg. Its samples are read when it is first heard; those of a long one while it plays.
class AudioClip {
public:
    /// Null if there is none.
    static const AudioClip* Find(std::string_view name);

    const std::string& Name() const { return _name; }
    double Length() const { return _length; } ///< seconds
    std::string File() const;

private:
    std::string _name;
    double _length = 0;
};

/// What a device plays for a source. It falls silent when it is let go.
class Voice;
struct LetFade {
    void operator()(Voice* voice) const;
};
using HeldVoice = std::unique_ptr<Voice, LetFade>;

/// Plays a recording, by itself or where its object is.
class AudioSource final : public Component {
public:
    const AudioClip* clip = nullptr; ///< what Play plays
    bool loop = false;
    float volume = 1;
    bool isSpatial = false;              ///< heard from where its object is
    bool playsAtOnce = false;            ///< whenever it becomes active
    std::string group = "EffectsVolume"; ///< whose level counts for it, too

    void List(Fields& f) override;

    /// Plays from the start, in place of what it played.
    void Play();
    void Pause();
    void Resume();
    void Stop();
    /// From Play until the recording is over; not while it is paused.
    bool IsPlaying() const;
    /// Plays something once on top of whatever plays.
    void PlayOneShot(const AudioClip& shot, float shotVolume = 1);

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Mixer;
    struct Shot {
        HeldVoice voice;
        float volume;
    };
    double Left() const;
    void UpdateVoices(unsigned filter);

    const AudioClip* _playing = nullptr;
    bool _isLooping = false;
    double _startedAt = 0; // as if it had never been paused
    std::optional<double> _pausedAt;
    HeldVoice _voice;
    std::vector<Shot> _shots;
};

/// The ears in the world. Of several active ones the last to become active hears.
class AudioListener final : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;
};

/// Beside an AudioListener, takes the high notes from all that it hears.
class LowPassFilter final : public Component {
public:
    float cutOff = 22000; ///< Hz
    void List(Fields& f) override { f("cutOff", cutOff); }
};

/// Where all sources come together.
class Mixer {
public:
    static Mixer& The();

    /// The level of all sources of a group in decibels; 0 until somebody sets it. The game's groups are "MusicVolume"
    /// and "EffectsVolume".
    float Decibels(std::string_view group) const;
    void SetDecibels(std::string_view group, float decibels);

    /// Makes everything audible from now on. False if there is no device, which is no error.
    bool OpenDevice();
    void CloseDevice();

    /// Seconds in which sounds could play: it stands still while the game is in the background.
    double Time() const;

private:
    friend class AudioSource;
    friend class AudioListener;
    friend struct LetFade;
    struct Device;

    Mixer();
    void Step();
    void PlaceEars();
    void OnPaused(bool isPaused);
    /// None without a device.
    HeldVoice Begin(const AudioClip& clip, bool loop);

    std::map<std::string, float, std::less<>> _levels;
    std::vector<AudioSource*> _sources;     // active ones
    std::vector<AudioListener*> _listeners; // active ones
    std::unique_ptr<Device> _device;
    double _pausedAt = -1; // below zero: the game is in the foreground
    double _timeAway = 0;
};

template <>
struct Codec<const AudioClip*> {
    static void Read(const Json& from, const AudioClip*& clip) {
        std::string name;
        Codec<std::string>::Read(from, name);
        clip = AudioClip::Find(name);
        if (!clip && !name.empty()) throw JsonError("there is no sound \"" + name + "\"");
    }
    static Json Write(const AudioClip* clip, WriteOptions) { return clip ? Json(clip->Name()) : Json(); }
};

} // namespace engine

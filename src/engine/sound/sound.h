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

/// What a device plays. It falls silent when it is let go.
class Voice;
struct LetFade {
    void operator()(Voice* voice) const;
};
using HeldVoice = std::unique_ptr<Voice, LetFade>;

/// Plays recordings, by themselves or where its object is.
class AudioSource final : public Component {
public:
    const AudioClip* clip = nullptr; ///< what Play plays
    bool loop = false;               ///< a change counts from the next Play on
    float volume = 1;
    bool isSpatial = false;              ///< heard from where its object is, and only near the ears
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
    /// Plays something round and round on top of whatever plays, for as long as it is on and the game doesn't stand
    /// still.
    void SetLoop(const AudioClip& sound, float loopVolume, bool isOn);

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Mixer;

    /// A recording under way. It has a voice while it is one of the loudest.
    struct Playback {
        const AudioClip* clip = nullptr;
        bool loops = false;
        float volume = 1;
        double startedAt = 0; // as if it had never been paused
        std::optional<double> pausedAt;
        HeldVoice voice;

        double Left() const; ///< seconds
        bool IsOver() const { return !clip || Left() <= 0; }
    };

    Playback _main;
    std::vector<Playback> _others; // on top of it
};

/// The ears in the world. Of several active ones the last to become active hears.
class AudioListener final : public Component {
public:
    float reach = 24; ///< units from which on nothing is heard

    void OnEnable() override;
    void OnDisable() override;
};

/// Beside an AudioListener, takes the high notes from all that it hears.
class LowPassFilter final : public Component {
public:
    float cutOff = 22000; ///< Hz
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
    /// Instead of a device, a WAV file gets what would be heard, in step with the clock, until CloseDevice.
    bool OpenFile(const std::string& file);
    void CloseDevice();

    /// Seconds in which sounds could play: it stands still while the game is in the background.
    double Time() const;
    /// How loud a place in the world is heard: 1 before the camera, 0 from some way off on.
    float Nearness(const glm::vec3& place) const;
    /// How many sounds a device plays now.
    size_t Voices() const;

private:
    friend class AudioSource;
    friend class AudioListener;
    friend struct LetFade;
    using Playback = AudioSource::Playback;
    struct Device;

    Mixer();
    void Step();
    bool Open(std::unique_ptr<Device> device);
    void ChangeDevice();
    void PlaceEars();
    void OnPaused(bool isPaused);
    void Report(Json& sounds);
    std::unique_ptr<Voice> Begin(const Playback& playback);
    void Sound(Playback& playback, const AudioSource& source, float gain);
    void FillTape();
    glm::vec3 Ears() const;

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

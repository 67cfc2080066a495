#pragma once

#include <AL/al.h>

#include "engine/sound/sound.h"

struct sf_private_tag;

/// What the device does for a source. Only the sound layer's own files include this.
namespace engine {

struct CloseFile {
    void operator()(sf_private_tag* file) const;
};
using SoundFile = std::unique_ptr<sf_private_tag, CloseFile>;

/// The samples of a recording, from its start to its end or round and round.
class SampleReader {
public:
    SampleReader(const AudioClip& clip, bool loop, double from = 0);
    /// Fills a buffer of the device with the next samples, at most so many seconds of them. False if none are left.
    bool Fill(ALuint buffer, double seconds);

private:
    SoundFile _file;
    int _rate = 0;
    int _channels = 0;
    bool _loop;
};

/// Writes a WAV file.
class SampleWriter {
public:
    static constexpr int rate = 44100, channels = 2;
    explicit SampleWriter(const std::string& file);
    bool IsOpen() const { return _file != nullptr; }
    /// So many samples for each ear, in turn.
    void Write(const std::vector<float>& samples);

private:
    SoundFile _file;
};

class Voice {
public:
    /// Recordings of so many seconds are read while they play; shorter ones stay in the device once they were heard.
    static constexpr double longFrom = 5;

    /// Plays samples that the device holds, from this second on.
    Voice(ALuint samples, bool loop, double from);
    /// Reads the samples while it plays. What begins in its middle would crack if it didn't fade in.
    Voice(SampleReader reader, bool fadesIn);
    ~Voice();
    Voice(const Voice&) = delete;

    void SetPaused(bool isPaused);
    void SetGain(float gain) { alSourcef(_source, AL_GAIN, gain); }
    /// Null: it isn't anywhere, it is heard alike from everywhere.
    void SetPlace(const glm::vec3* place);
    void SetFilter(ALuint filter);

    /// Called every frame; the first time it begins to sound. False once all has been played.
    bool Continue();

private:
    void ReadAhead(int maxBuffers);

    ALuint _source = 0;
    std::unique_ptr<SampleReader> _reader;
    std::vector<ALuint> _empty; // buffers to be filled
    bool _isPaused = false;
};

} // namespace engine

#include "engine/sound/voice.h"

#include <AL/efx.h>
#include <sndfile.h>

#include <cmath>

namespace engine {
namespace {

// Four seconds in all: nothing breaks off while a city loads.
constexpr double chunkSeconds = 0.25;
constexpr size_t chunks = 16;

} // namespace

void CloseFile::operator()(sf_private_tag* file) const {
    sf_close(file);
}

SampleWriter::SampleWriter(const std::string& file) {
    SF_INFO info{};
    info.samplerate = rate;
    info.channels = channels;
    info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    _file.reset(sf_open(file.c_str(), SFM_WRITE, &info));
}

void SampleWriter::Write(const std::vector<float>& samples) {
    sf_writef_float(_file.get(), samples.data(), static_cast<sf_count_t>(samples.size() / channels));
}

SampleReader::SampleReader(const AudioClip& clip, bool loop, double from) : _loop(loop) {
    SF_INFO info{};
    _file.reset(sf_open(clip.File().c_str(), SFM_READ, &info));
    _rate = info.samplerate;
    _channels = info.channels;
    if (_file && from > 0) sf_seek(_file.get(), std::llround(from * _rate), SEEK_SET);
}

bool SampleReader::Fill(ALuint buffer, double seconds) {
    if (!_file) return false;
    const sf_count_t wanted = std::llround(seconds * _rate);
    std::vector<short> samples(static_cast<size_t>(wanted * _channels));
    sf_count_t read = 0;
    for (bool isAnew = false; read < wanted; isAnew = true) {
        const sf_count_t more = sf_readf_short(_file.get(), samples.data() + read * _channels, wanted - read);
        read += more;
        if (read == wanted || !_loop || (isAnew && more == 0)) break;
        if (sf_seek(_file.get(), 0, SEEK_SET) != 0) break;
    }
    const auto bytes = static_cast<ALsizei>(static_cast<size_t>(read * _channels) * sizeof(short));
    alBufferData(buffer, _channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(), bytes, _rate);
    return read > 0;
}

Voice::Voice(ALuint samples, bool loop, double from) {
    alGenSources(1, &_source);
    alSourcei(_source, AL_BUFFER, static_cast<ALint>(samples));
    alSourcei(_source, AL_LOOPING, loop);
    alSourcef(_source, AL_SEC_OFFSET, static_cast<float>(from));
}

Voice::Voice(SampleReader reader, bool fadesIn)
    : _reader(std::make_unique<SampleReader>(std::move(reader))), _empty(chunks) {
    alGenSources(1, &_source);
    alGenBuffers(chunks, _empty.data());
    ReadAhead(3);
    if (fadesIn) alSourcei(_source, AL_SAMPLE_OFFSET, 1); // as the device does wherever there is an offset
}

Voice::~Voice() {
    alSourceStop(_source);
    if (_reader) {
        ALint queued = 0;
        alGetSourcei(_source, AL_BUFFERS_QUEUED, &queued);
        const size_t filled = _empty.size();
        _empty.resize(filled + static_cast<size_t>(queued));
        alSourceUnqueueBuffers(_source, queued, _empty.data() + filled);
    }
    alDeleteSources(1, &_source);
    alDeleteBuffers(static_cast<ALsizei>(_empty.size()), _empty.data());
}

void Voice::ReadAhead(int maxBuffers) {
    for (; maxBuffers > 0 && !_empty.empty() && _reader->Fill(_empty.back(), chunkSeconds); --maxBuffers) {
        alSourceQueueBuffers(_source, 1, &_empty.back());
        _empty.pop_back();
    }
}

void Voice::SetPaused(bool isPaused) {
    _isPaused = isPaused;
    if (isPaused) alSourcePause(_source);
}

void Voice::SetPlace(const glm::vec3* place) {
    const glm::vec3 at = place ? *place : glm::vec3(0);
    alSourcei(_source, AL_SOURCE_RELATIVE, !place);
    alSource3f(_source, AL_POSITION, at.x, at.y, at.z);
    alSourcef(_source, AL_ROLLOFF_FACTOR, 0); // how loud it is there, the Mixer knows
}

void Voice::SetFilter(ALuint filter) {
    alSourcei(_source, AL_DIRECT_FILTER, static_cast<ALint>(filter));
}

bool Voice::Continue() {
    if (_isPaused) return true;
    ALint state = 0, queued = 0, played = 0;
    if (_reader) {
        alGetSourcei(_source, AL_BUFFERS_PROCESSED, &played);
        for (; played > 0; --played) alSourceUnqueueBuffers(_source, 1, &_empty.emplace_back());
        ReadAhead(2);
        alGetSourcei(_source, AL_BUFFERS_QUEUED, &queued);
    }
    alGetSourcei(_source, AL_SOURCE_STATE, &state);
    if (state == AL_PLAYING) return true;
    // It begins, it was paused, or reading didn't keep up.
    const bool goesOn = _reader ? queued > 0 : state != AL_STOPPED;
    if (goesOn) alSourcePlay(_source);
    return goesOn;
}

} // namespace engine

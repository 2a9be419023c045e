#include "engine/device/sound.h"
#include "engine/core/engine.h"
#include "engine/data/json.h"
#include <SDL.h>
#include <fstream>
#include <random>
#include <vorbis/vorbisfile.h>

DESCRIBE(engine::AudioClip, engine::Asset) { VIEWS(length) }
DESCRIBE(engine::AudioMixerGroup, engine::Object) { FIELDS(path, parent, decibels) }
DESCRIBE(engine::AudioMixer, engine::Asset) {
    FIELDS(groups, volumes)
    METHODS(FindGroups, SetFloat, GetFloat, Standard)
}
DESCRIBE(engine::AudioSource, engine::Component) {
    FIELDS(volume, pitch, spatialBlend, loop, mute, playOnEnable, group)
    PROPERTIES(clip)
    VIEWS(time, isPlaying)
    METHODS(Play, PlayOnce, Stop, Pause, UnPause)
    METHOD(PlayOnce, [](Ref<Self> self, Ref<engine::AudioClip> clip) { self->PlayOnce(clip); })
}
DESCRIBE(engine::AudioListener, engine::Component) {}

namespace engine {

constexpr int Rate = 48000;

// ---- clips -------------------------------------------------------------------------------------------------------------------

// It glides to `endHertz`, and a plucked one dies away. Noise is the duller the lower it is.
static void AddGlide(AudioClip& clip, float hertz, float endHertz, float seconds, const std::string& wave, float volume, bool plucked) {
    if (!clip.rate) clip.rate = 22050;
    int count = int(seconds * clip.rate), fade = std::min(count / 4 + 1, clip.rate / 100);  // without clicks
    std::minstd_rand noise;  // not the game's generator: loading a sound must not change its run
    float turn = 0, hiss = 0;
    for (int i = 0; i < count; ++i) {
        float done = float(i) / count, step = Lerp(hertz, endHertz, done) / clip.rate, v = std::sin(turn * 2 * Pi);
        if (hertz <= 0) v = 0;
        else if (wave == "square") v = turn < 0.5f ? 0.6f : -0.6f;
        else if (wave == "noise")
            v = (hiss = Lerp(hiss, float(noise() % 2001) / 1000 - 1, step * 2 * Pi)) / std::sqrt(Clamp(step * Pi, 0.01f, 1.f));
        v *= volume * std::min({1.f, float(i) / fade, float(count - i) / fade}) * (plucked ? (1 - done) * (1 - done) : 1);
        clip.samples.insert(clip.samples.end(), 2, int16_t(Clamp(v, -1.f, 1.f) * 32767));
        turn += step, turn -= std::floor(turn);
    }
}
Ref<AudioClip> AudioClip::Beep(const std::string& name, float hertz, float seconds) {
    auto clip = New<AudioClip>();
    clip->name(name);
    AddGlide(*clip, hertz, hertz, seconds, "sine", 0.5f, false);
    return clip;
}

static Ref<AudioClip> ReadNotes(const std::string& bytes, const std::string& path) {
    auto json = Json::Parse(bytes, path);
    auto clip = New<AudioClip>();
    clip->name(json["name"].text());  // without one it goes by its file
    for (auto& n : json["notes"].items())
        AddGlide(*clip, float(n[0].number()), float(n[2].number(n[0].number())), float(n[1].number(0.1)), json["wave"].text("sine"),
                 float(json["volume"].number(0.5)), json["plucked"].boolean());
    return clip;
}
static const BuiltIn beep("beep", classOf<AudioClip>, [](const std::string& rest) -> Ref<Object> {
    float hertz = 440, seconds = 0.1f;
    std::sscanf(rest.c_str(), "%f,%f", &hertz, &seconds);
    return AudioClip::Beep("beep " + rest, hertz, seconds);
});

static Ref<AudioClip> ReadWav(const std::string& bytes) {
    SDL_AudioSpec spec;
    uint8_t* data = nullptr;
    uint32_t size = 0;
    if (!SDL_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1, &spec, &data, &size)) throw Error(SDL_GetError());
    std::unique_ptr<uint8_t, decltype(&SDL_FreeWAV)> owned(data, SDL_FreeWAV);
    SDL_AudioCVT convert;
    if (SDL_BuildAudioCVT(&convert, spec.format, spec.channels, spec.freq, AUDIO_S16SYS, 2, spec.freq) < 0) throw Error(SDL_GetError());
    std::vector<uint8_t> room(size_t(size) * size_t(std::max(convert.len_mult, 1)));
    std::copy_n(data, size, room.begin());
    convert.buf = room.data(), convert.len = int(size), convert.len_cvt = int(size);
    if (convert.needed && SDL_ConvertAudio(&convert)) throw Error(SDL_GetError());
    auto clip = New<AudioClip>();
    clip->rate = spec.freq;
    clip->samples.resize(size_t(convert.len_cvt) / 4 * 2);
    std::memcpy(clip->samples.data(), room.data(), clip->samples.size() * 2);
    return clip;
}

static Ref<AudioClip> ReadOgg(const std::string& bytes) {
    struct Reading {
        const std::string& bytes;
        size_t at;
    } reading{bytes, 0};
    ov_callbacks from = {[](void* to, size_t size, size_t count, void* r) {
                             auto& in = *static_cast<Reading*>(r);
                             size_t n = std::min(size * count, in.bytes.size() - in.at);
                             std::memcpy(to, in.bytes.data() + in.at, n);
                             return in.at += n, n / std::max<size_t>(size, 1);
                         },
                         nullptr, nullptr, nullptr};
    OggVorbis_File file;
    if (ov_open_callbacks(&reading, &file, nullptr, 0, from)) throw Error("this is no Ogg Vorbis");
    std::unique_ptr<OggVorbis_File, decltype(&ov_clear)> owned(&file, ov_clear);
    int channels = ov_info(&file, -1)->channels;
    auto clip = New<AudioClip>();
    clip->rate = int(ov_info(&file, -1)->rate);
    int16_t piece[4096];
    for (int stream;;) {
        long got = ov_read(&file, reinterpret_cast<char*>(piece), sizeof piece, 0, 2, 1, &stream);
        if (got == OV_HOLE) continue;
        if (got < 0) throw Error("this Ogg Vorbis is damaged");
        if (!got) return clip;
        if (ov_info(&file, -1)->channels != channels) throw Error("the channels change within this Ogg Vorbis");
        for (int i = 0; i < got / 2; i += channels) clip->samples.push_back(piece[i]), clip->samples.push_back(piece[i + (channels > 1)]);
    }
}

// Its first bytes tell what a file is: notes may stand in for a recording, under its name.
static const Importer clips({".sound", ".wav", ".ogg", ".mp3"}, classOf<AudioClip>,
                            [](const std::string& bytes, const std::string& path) -> Ref<Object> {
                                if (bytes.starts_with("RIFF")) return ReadWav(bytes);
                                if (bytes.starts_with("OggS")) return ReadOgg(bytes);
                                return ReadNotes(bytes, path);
                            });

// ---- the mixer's groups --------------------------------------------------------------------------------------------------------

float AudioMixerGroup::gain() const {
    float all = 0;
    for (const AudioMixerGroup* g = this; g; g = g->parent.get()) {
        if (g->decibels <= -80) return 0;
        all += g->decibels;
    }
    return std::pow(10.f, all / 20);
}

static Ref<AudioMixer> MakeMixer(const std::vector<std::string>& paths, const std::map<std::string, std::string>& volumes) {
    auto mixer = New<AudioMixer>();
    auto find = [&](std::string_view path) {
        for (auto& g : mixer->groups)
            if (g->path == path) return g;
        return Ref<AudioMixerGroup>();
    };
    for (auto& path : paths) {
        auto g = New<AudioMixerGroup>();
        size_t slash = path.rfind('/');
        g->path = path, g->name(path.substr(slash + 1));
        if (slash != path.npos) g->parent = find(std::string_view(path).substr(0, slash));
        mixer->groups.Add(g);
    }
    for (auto& [name, path] : volumes) {
        if (!find(path)) throw Error("there is no group " + path);
        mixer->volumes[name] = find(path);
    }
    return mixer;
}
Ref<AudioMixer> AudioMixer::Standard() {
    return MakeMixer({"Master", "Master/BGM", "Master/SFX", "Master/SFX/CV", "Master/SFX/BGS", "Master/SFX/Battle", "Master/UI"},
                     {{"VolumeMaster", "Master"}, {"VolumeBGM", "Master/BGM"}, {"VolumeSFX", "Master/SFX"}, {"VolumeUI", "Master/UI"}});
}
static const Importer mixers({".mixer"}, classOf<AudioMixer>, [](const std::string& bytes, const std::string& path) -> Ref<Object> {
    auto json = Json::Parse(bytes, path);
    std::vector<std::string> paths;
    std::map<std::string, std::string> volumes;
    for (auto& g : json["groups"].items()) paths.push_back(g.text());
    for (auto& [name, g] : json["volumes"].members()) volumes[name] = g.text();
    return MakeMixer(paths, volumes);
});
List<Ref<AudioMixerGroup>> AudioMixer::FindGroups(const std::string& path) const {
    List<Ref<AudioMixerGroup>> found;
    for (auto& g : groups)
        if (g->path == path) found.Add(g);
    for (auto& g : groups)
        if (g->path.starts_with(path + "/")) found.Add(g);
    return found;
}
bool AudioMixer::SetFloat(const std::string& name, float decibels) {
    auto i = volumes.find(name);
    return i != volumes.end() && (i->second->decibels = decibels, true);
}
bool AudioMixer::GetFloat(const std::string& name, float& decibels) const {
    auto i = volumes.find(name);
    return i != volumes.end() && (decibels = i->second->decibels, true);
}

// ---- what is heard -----------------------------------------------------------------------------------------------------------

struct Mixer {
    static inline std::vector<AudioSource*> sources;      // enabled and active, in that order
    static inline std::vector<Ref<SceneObject>> passing;  // objects that go with their sound
    static inline float volume = 1;
    static inline bool paused = false;
    static inline SDL_AudioDeviceID device = 0;
    static inline std::ofstream file;
    static inline uint32_t written = 0;  // bytes behind the file's header
    static inline double owed = 0;       // samples of frames that were shorter than one

    static void Add(std::vector<float>& mix, const AudioClip& clip, double at, double speed, bool loop, float gain) {
        size_t count = clip.samples.size() / 2;
        if (!count || gain <= 0) return;
        double p = at * clip.rate, step = speed * clip.rate / Rate;
        for (size_t i = 0; i < mix.size(); i += 2, p += step) {
            if (loop) p -= std::floor(p / count) * count;
            else if (p < 0 || p >= count) return;
            size_t a = size_t(p), b = a + 1 < count ? a + 1 : loop ? 0 : a;
            float t = float(p - a);
            for (size_t side = 0; side < 2; ++side)
                mix[i + side] += gain * LerpUnclamped(clip.samples.data()[2 * a + side], clip.samples.data()[2 * b + side], t);
        }
    }

    static void MoveOn(AudioSource& s, double seconds) {
        if (s.status_ == AudioSource::Status::Playing) {
            double length = s.clip_ ? s.clip_->length() : 0;
            s.at_ += seconds * s.pitch;
            bool over = s.at_ >= length - 1e-6 || s.at_ < 0;
            if (over && s.loop && length > 0) s.at_ -= std::floor(s.at_ / length) * length;
            else if (over) s.status_ = AudioSource::Status::Ended, s.at_ = s.pitch < 0 ? 0 : length;
        }
        if (s.held_) return;
        for (auto& v : s.once_) v.at += seconds * s.pitch;
        std::erase_if(s.once_, [](auto& v) { return !v.clip || v.at >= v.clip->length() - 1e-6 || v.at < 0; });
    }

    // A frame long: the sound of the time that has just passed.
    static void Frame() {
        double seconds = Time::unscaledFrameTime();
        if (paused) return;
        owed += seconds * Rate;
        std::vector<float> mix(device || file.is_open() ? size_t(owed) * 2 : 0);
        owed -= std::floor(owed);
        for (auto* s : sources) {
            if (s->rests()) continue;
            if (!mix.empty() && !s->mute) {
                float gain = volume * s->volume * (s->group ? s->group->gain() : 1);
                if (s->status_ == AudioSource::Status::Playing && s->clip_) Add(mix, *s->clip_, s->at_, s->pitch, s->loop, gain);
                if (!s->held_)
                    for (auto& v : s->once_)
                        if (v.clip) Add(mix, *v.clip, v.at, s->pitch, false, gain * v.scale);
            }
            MoveOn(*s, seconds);
        }
        std::erase_if(passing, [](auto& o) {
            if (o && o->template GetComponent<AudioSource>()->isPlaying()) return false;
            return Destroy(o), true;
        });
        if (mix.empty()) return;
        std::vector<int16_t> out(mix.size());
        for (size_t i = 0; i < mix.size(); ++i) out[i] = int16_t(Clamp(mix[i], -32768.f, 32767.f));
        uint32_t size = uint32_t(out.size() * 2);
        if (file.is_open()) file.write(reinterpret_cast<char*>(out.data()), size), written += size;
        if (!device) return;
        // A little ahead of the device, so that an uneven frame leaves no gap; never so far that it is heard late.
        constexpr uint32_t ahead = Rate / 20 * 4;
        uint32_t queued = SDL_GetQueuedAudioSize(device);
        if (!queued) SDL_QueueAudio(device, std::vector<char>(ahead).data(), ahead);
        if (queued < 4 * ahead) SDL_QueueAudio(device, out.data(), size);
    }

    static void Header() {
        auto number = [](uint32_t n, int bytes) {
            for (; bytes--; n >>= 8) file.put(char(n));
        };
        file.seekp(0);
        file << "RIFF", number(written + 36, 4), file << "WAVEfmt ", number(16, 4);
        number(1, 2), number(2, 2), number(Rate, 4), number(Rate * 4, 4), number(4, 2), number(16, 2);
        file << "data", number(written, 4);
    }
};
static const AtStage hear(Stage::Input, Mixer::Frame);
static const AtStage stopping(Stage::Stopping, [] { Audio::Record(""), Audio::CloseDevice(), Mixer::passing.clear(), Mixer::owed = 0; });
static const Setting kept([] { return [v = Mixer::volume, p = Mixer::paused] { Mixer::volume = v, Mixer::paused = p; }; });
// Nobody holds the objects of PlayAt, so those that a level has made go when it closes.
static const Setting silenced([] {
    return [last = Mixer::passing.empty() ? 0 : Mixer::passing.back().id()] {
        for (auto& o : Mixer::passing)
            if (o.id() > last) DestroyNow(o);
    };
});

namespace Audio {

void PlayAt(Ref<AudioClip> clip, Vector3 position, float volume) {
    if (!clip) return;
    auto o = CreateObject("Sound");
    o->transform->position(position);
    auto s = o->AddComponent<AudioSource>();
    s->volume = volume;
    s->PlayOnce(clip);
    Mixer::passing.push_back(o);
}
void volume(float v) { Mixer::volume = v; }
float volume() { return Mixer::volume; }
void pause(bool on) { Mixer::paused = on; }
bool pause() { return Mixer::paused; }

bool OpenDevice() {
    if (Mixer::device) return true;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO)) return false;
    SDL_AudioSpec spec{};
    spec.freq = Rate, spec.format = AUDIO_S16SYS, spec.channels = 2, spec.samples = 1024;
    Mixer::device = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
    if (!Mixer::device) return SDL_QuitSubSystem(SDL_INIT_AUDIO), false;
    SDL_PauseAudioDevice(Mixer::device, 0);
    return true;
}
void CloseDevice() {
    if (!Mixer::device) return;
    SDL_CloseAudioDevice(std::exchange(Mixer::device, 0));
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Record(const std::string& path) {
    if (Mixer::file.is_open()) Mixer::Header(), Mixer::file.close();
    if (path.empty()) return;
    Mixer::file.open(path, std::ios::binary | std::ios::trunc);
    if (!Mixer::file) return LogError("no sound can be written to " + path);
    Mixer::written = 0;
    Mixer::Header();
}

}

// ---- sources -----------------------------------------------------------------------------------------------------------------

void AudioSource::clip(Ref<AudioClip> c) {
    if (c == clip_) return;
    clip_ = c;
    status_ = Status::Stopped, at_ = 0;
}
void AudioSource::Play() {
    if (!clip_ || !activeAndEnabled()) return;
    if (status_ == Status::Playing || status_ == Status::Ended) at_ = 0;
    status_ = Status::Playing;
}
void AudioSource::PlayOnce(Ref<AudioClip> c, float scale) {
    if (!c || !activeAndEnabled()) return;
    held_ = false;
    once_.Add({c, 0, scale});
}
void AudioSource::Stop() {
    status_ = Status::Stopped, at_ = 0, held_ = false;
    once_.clear();
}
void AudioSource::Pause() {
    if (status_ == Status::Playing) status_ = Status::Paused;
    held_ = !once_.empty();
}
void AudioSource::UnPause() {
    if (status_ == Status::Paused) status_ = Status::Playing;
    held_ = false;
}
bool AudioSource::isPlaying() const { return status_ == Status::Playing || (!held_ && !once_.empty()); }
float AudioSource::time() const { return float(at_); }
void AudioSource::time(float seconds) {
    at_ = Clamp(seconds, 0.f, clip_ ? clip_->length() : 0.f);
    if (status_ == Status::Ended) status_ = Status::Stopped;
}

void AudioSource::OnEnable() {
    Mixer::sources.push_back(this);
    if (playOnEnable) Play();
}
void AudioSource::OnDisable() {
    std::erase(Mixer::sources, this);
    Stop();
}

}

#include "engine/device/sound.h"
#include "engine/core/begins-anew.h"
#include "engine/core/content.h"
#include "engine/core/internals.h"
#include "engine/core/players.h"
#include "engine/data/json.h"
#include "engine/device/recording.h"
#include "engine/math/usable.h"
#include <SDL.h>
#include <fstream>

DESCRIBE(engine::AudioMixerGroup, engine::Object) { FIELDS(path, parent, decibels) }
DESCRIBE(engine::AudioMixer, engine::Asset) {
    FIELDS(groups, volumes)
    METHODS(FindGroups, SetFloat, GetFloat, Standard)
}
static double guestsTune = -engine::Infinity;  // when its last tune began
static const engine::BeginsAnew tunes(guestsTune);
DESCRIBE(engine::AudioSource, engine::Component) {
    FIELDS(volume, pitch, spatialBlend, loop, mute, playOnEnable, group)
    PROPERTIES(clip)
    VIEWS(time, isPlaying)
    METHODS(Play, PlayOnce, Stop, Pause, UnPause)
    METHOD(SinceGuestsTune, [] { return engine::Time::unscaledTime() - guestsTune; })
}
DESCRIBE(engine::AudioListener, engine::Component) {}

namespace engine {

constexpr int Rate = 48000;
constexpr double Moment = 0.07;  // seconds; the same sound twice in it is heard once

static double Wrap(double v, double length) {
    v = std::fmod(v, length);
    return v < 0 && v + length < length ? v + length : std::max(v, 0.);
}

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
        g->path = path;
        g->name(path.substr(slash + 1));
        if (slash != path.npos) g->parent = find(std::string_view(path).substr(0, slash));
        mixer->groups.Add(g);
    }
    for (auto& [name, path] : volumes) {
        if (!find(path)) throw Error("there is no group " + path);
        mixer->volumes[name] = find(path);
    }
    return mixer;
}
static Ref<AudioMixer> standard;  // one for all, so that a template's sounds follow the volumes
static const BeginsAnew mixer(standard);
Ref<AudioMixer> AudioMixer::Standard() {
    if (!standard)
        standard =
            MakeMixer({"Master", "Master/BGM", "Master/SFX", "Master/SFX/CV", "Master/SFX/BGS", "Master/SFX/Battle", "Master/UI"},
                      {{"VolumeMaster", "Master"}, {"VolumeBGM", "Master/BGM"}, {"VolumeSFX", "Master/SFX"}, {"VolumeUI", "Master/UI"}});
    return standard;
}
static const BuiltIn standardGroups("mixer", classOf<AudioMixerGroup>, [](const std::string& path) -> Ref<Object> {
    std::vector<std::string> known;
    for (auto& g : AudioMixer::Standard()->groups) {
        if (g->path == path) return g;
        known.push_back(g->path);
    }
    throw Error("there is no such group of sounds" + Known(path, known));
});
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
    if (i == volumes.end()) return false;
    i->second->decibels = decibels;
    return true;
}
bool AudioMixer::GetFloat(const std::string& name, float& decibels) const {
    auto i = volumes.find(name);
    if (i == volumes.end()) return false;
    decibels = i->second->decibels;
    return true;
}

// ---- what is heard -----------------------------------------------------------------------------------------------------------

// A voice as the device or a file plays it. It goes on by itself, however long a frame takes.
struct Heard {
    int number;
    RecordingReader sound;
    double at, step = 0;  // in its own samples
    bool loop = false, wanted = false, doubled = false;
    float gain = 0, target = 0;
    float chosen = 1;  // the player's volume, which is in the target

    bool over() const { return !loop && !(at >= 0 && at < double(sound.count())); }
    // So near its end that its source may be over already.
    bool ringsOut() const { return !loop && step > 0 && (double(sound.count()) - at) / step < Rate / 10; }

    // Ten hits in one moment are one hit, not ten times as loud.
    bool Covers(const Heard& other) const {
        return sound == other.sound && !loop && !other.loop && step == other.step && target > 0 && target >= other.target &&
               std::fabs(at - other.at) < sound.rate() * Moment;
    }

    void AddTo(std::vector<float>& mix, std::vector<float>& full) {
        constexpr float Slope = 1 / (0.03f * Rate);          // a change of volume makes no click, and an early end no hole
        const double fade = std::fabs(step) * 0.005 * Rate;  // nor does the end of what could go on, such as an engine
        if (gain <= 0 && target <= 0) return void(at += step * double(mix.size() / 2));
        const float whole = target > 0 ? target / std::min(1.f, chosen) : 0;
        const size_t count = sound.count(), last = count - 1;
        const double end = step < 0 ? 0 : double(count);
        for (size_t i = 0; i < mix.size() && !over(); i += 2, at += step) {
            if (loop) at = Wrap(at, double(count));
            const size_t a = size_t(at), b = a < last ? a + 1 : loop ? 0 : a;
            const size_t before = a > 0 ? a - 1 : loop ? last : a, behind = b < last ? b + 1 : loop ? 0 : b;
            const float t = float(at - double(a)), u = 1 - t;
            gain += Clamp(target - gain, -Slope, Slope);
            const double left = std::fabs(end - at);
            const float now = loop || left >= fade ? gain : gain * float(left / fade);
            // A curve: with straight lines between the samples, recordings of other rates would ring.
            const std::pair<size_t, float> parts[] = {
                {before, -t * u * u / 2}, {a, u * (1 + t - 1.5f * t * t)}, {b, t * (1 + u - 1.5f * u * u)}, {behind, -t * t * u / 2}};
            float l = 0, r = 0;
            for (auto [sample, part] : parts) {
                if (part == 0) continue;
                const int16_t* sides = sound.At(sample);
                l += part * sides[0];
                r += part * sides[1];
            }
            mix[i] += now * l;
            mix[i + 1] += now * r;
            full[i] += whole * l;
            full[i + 1] += whole * r;
        }
    }
};

struct Output {
    std::vector<Heard> voices;
    std::vector<float> mix, full;  // what is heard, and what would be at the player's full volumes
    float power = 0, loudest = 0;

    // Where many come together, all are turned down: every game is as loud as the others then, and nothing is cut off.
    void Mix(int16_t* to, size_t count) {
        constexpr float Loud = 32768 * 0.2f, Most = 32000, Inertia = 1 / (0.3f * Rate), Recovery = 1 - 5.f / Rate;
        mix.assign(2 * count, 0);
        full = mix;
        for (auto& v : voices) v.AddTo(mix, full);
        for (size_t i = 0; i < mix.size(); i += 2) {
            float &left = mix[i], &right = mix[i + 1];
            power += ((full[i] * full[i] + full[i + 1] * full[i + 1]) / 2 - power) * Inertia;
            const float gain = std::min(1.f, Loud / std::sqrt(power));
            left *= gain;
            right *= gain;
            loudest = std::max({Most, loudest * Recovery, std::fabs(left), std::fabs(right)});
            to[i] = int16_t(left * Most / loudest);
            to[i + 1] = int16_t(right * Most / loudest);
        }
    }
};

struct Mixer {
    static inline Players<AudioSource> sources;
    static inline std::vector<Ref<SceneObject>> passing;  // objects that go with their sound
    static inline float volume = 1;
    static inline bool paused = false, offScreen = false;
    static inline int returned = 0;  // the frame that holds the absence
    static inline int lastVoice = 0, lastMoved = 0;
    static inline SDL_AudioDeviceID device = 0;
    static inline Output speaker, recorder;  // the device's thread reads the first, under the device's lock
    static inline std::ofstream file;
    static inline uint32_t written = 0;  // bytes behind the file's header
    static inline double owed = 0;       // samples of frames that were shorter than one

    static double Speed(const AudioSource& s) { return Within(LargestUsable, s.pitch) ? s.pitch : 0; }

    // Who has turned the music or the effects down means a guest's, too, and most guests name no groups.
    static float GroupGain(const AudioSource& s, const AudioClip& clip, bool loop) {
        if (s.group) return s.group->gain();
        if (!s.mark().guests()) return 1;
        const bool music = loop && clip.length() > 3;  // an engine's hum is shorter
        return AudioMixer::Standard()->volumes[music ? "VolumeBGM" : "VolumeSFX"]->gain();
    }
    static void Follow(Output& output, const AudioSource& s, const AudioSource::Voice& v, bool loop) {
        if (!v.clip || !v.clip->recording || !v.clip->recording->count) return;
        auto heard = std::ranges::find(output.voices, v.number, &Heard::number);
        const bool isNew = heard == output.voices.end();
        const double rate = v.clip->recording->rate;
        if (isNew) heard = output.voices.insert(heard, {v.number, RecordingReader(v.clip->recording), v.at * rate});
        heard->chosen = volume * GroupGain(s, *v.clip, loop);
        const float gain = s.mute ? 0 : heard->chosen * Clamp01(s.volume) * v.scale;
        heard->step = Speed(s) * rate / Rate;
        heard->loop = loop;
        heard->wanted = true;
        heard->target = heard->step != 0 && !heard->doubled && Within(LargestUsable, gain) ? std::max(gain, 0.f) : 0;
        if (isNew) heard->gain = loop || v.at > 0 ? 0 : heard->target;  // a loop fades in, as does what begins in its middle
    }
    static void Follow(Output& output) {
        const auto known = std::ssize(output.voices);
        for (auto& h : output.voices) h.wanted = false;
        sources.Each([&](const AudioSource& s) {
            if (s.status_ == AudioSource::Status::Playing) Follow(output, s, s.main_, s.loop);
            if (!s.held_)
                for (auto& v : s.once_) Follow(output, s, v, false);
        });
        for (auto h = output.voices.begin(); h != output.voices.end(); ++h) {
            // When the other has ended, the rest of this one would be a hit without its beginning.
            if (h - output.voices.begin() < known && (!h->doubled || h->ringsOut())) continue;
            h->doubled = std::any_of(output.voices.begin(), h, [&](auto& other) { return other.wanted && other.Covers(*h); });
            if (h->doubled) h->gain = h->target = 0;
        }
        for (auto& h : output.voices)
            if (!h.wanted && !h.ringsOut()) h.target = 0;
        std::erase_if(output.voices, [](auto& h) { return !h.wanted && (h.over() || (h.gain <= 0 && h.target <= 0)); });
    }

    static void MoveOn(AudioSource& s, double seconds) {
        // What began in a frame by the wall clock is heard from its end.
        auto move = [&](AudioSource::Voice& v) {
            if (v.number <= lastMoved || Time::driven() > 0) v.at += seconds * Speed(s);
            const double length = v.clip ? v.clip->length() : 0;
            return v.at >= length - 1e-6 || v.at < 0;
        };
        if (s.status_ == AudioSource::Status::Playing && move(s.main_)) {
            const double length = s.main_.clip ? s.main_.clip->length() : 0;
            if (s.loop && length > 0) s.main_.at = Wrap(s.main_.at, length);
            else {
                s.status_ = AudioSource::Status::Ended;
                s.main_.at = s.pitch < 0 ? 0 : length;
            }
        }
        if (!s.held_) std::erase_if(s.once_, move);
    }

    static void Hear() {
        if (paused || !device) return;
        SDL_LockAudioDevice(device);
        Follow(speaker);
        SDL_UnlockAudioDevice(device);
    }

    static void Frame() {
        if (paused) return;
        const bool absent = Time::driven() <= 0 && Time::pictureCount() == returned;
        const double seconds = absent ? 0 : Clock::the().realFrameTime;  // the device plays on while a game loads
        if (file.is_open()) {
            Follow(recorder);
            owed += Time::unscaledFrameTime() * Rate;
            std::vector<int16_t> out(size_t(owed) * 2);
            owed -= std::floor(owed);
            recorder.Mix(out.data(), out.size() / 2);
            file.write(reinterpret_cast<char*>(out.data()), std::streamsize(out.size() * 2));
            written += uint32_t(out.size() * 2);
        }
        sources.Each([&](AudioSource& s) { MoveOn(s, seconds); });
        lastMoved = lastVoice;
        std::erase_if(passing, [](auto& o) {
            if (o && o->template GetComponent<AudioSource>()->isPlaying()) return false;
            Destroy(o);
            return true;
        });
    }

    // Without a click. Whoever comes back hears what plays then, not what was heard last.
    static void FadeOut() {
        // A device that has ended never gets there; one that plays has 50 ms more in hand.
        for (int i = 0, silent = 0; SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_PLAYING && i < 40 && silent < 10; ++i) {
            SDL_LockAudioDevice(device);
            for (auto& h : speaker.voices) h.target = 0;
            std::erase_if(speaker.voices, [](auto& h) { return h.gain <= 0 || h.over(); });
            silent += speaker.voices.empty();
            SDL_UnlockAudioDevice(device);
            SDL_Delay(5);
        }
    }
    static void PauseDevice() {
        if (device) SDL_PauseAudioDevice(device, paused || offScreen);
    }

    static void Header() {
        auto number = [](uint32_t n, int bytes) {
            for (; bytes--; n >>= 8) file.put(char(n));
        };
        file.seekp(0);
        file << "RIFF";
        number(written + 36, 4);
        file << "WAVEfmt ";
        number(16, 4);
        number(1, 2);
        number(2, 2);
        number(Rate, 4);
        number(Rate * 4, 4);
        number(4, 2);
        number(16, 2);
        file << "data";
        number(written, 4);
    }
};
static const AtStage frame(Stage::Input, Mixer::Frame), hear(Stage::Visibility, Mixer::Hear);  // drawing may take long
static const AtStage stopping(Stage::Stopping, [] {
    Audio::Record("");
    Mixer::FadeOut();
    Audio::CloseDevice();
    Audio::OffScreen(false);
    Mixer::passing.clear();
    Mixer::owed = 0;
    Mixer::returned = 0;
});
static const Setting kept([] {
    return [v = Mixer::volume, p = Mixer::paused] {
        Mixer::volume = v;
        Audio::pause(p);
    };
});
// Nobody holds the objects of PlayAt, so those that a level has made go when it closes.
static const Setting silenced([] {
    return [last = Mixer::passing.empty() ? 0 : Mixer::passing.back().id()] {
        for (auto& o : Mixer::passing)
            if (o.id() > last) DestroyNow(o);
    };
});

namespace Audio {

void PlayAt(Ref<AudioClip> clip, Vector3 position, float volume, Ref<AudioMixerGroup> group) {
    if (!clip) return;
    auto o = CreateObject("Sound");
    o->transform->position(position);
    auto s = o->AddComponent<AudioSource>();
    s->volume = volume;
    s->group = group;
    s->PlayOnce(clip);
    Mixer::passing.push_back(o);
}
void volume(float v) { Mixer::volume = v; }
float volume() { return Mixer::volume; }
void pause(bool on) {
    Mixer::paused = on;
    Mixer::PauseDevice();
}
bool pause() { return Mixer::paused; }

bool OpenDevice() {
    if (SDL_GetAudioDeviceStatus(Mixer::device) != SDL_AUDIO_STOPPED) return true;
    CloseDevice();  // one that has ended
    if (SDL_InitSubSystem(SDL_INIT_AUDIO)) return false;
    SDL_AudioSpec spec{};
    spec.freq = Rate;
    spec.format = AUDIO_S16SYS;
    spec.channels = 2;
    spec.samples = 1024;
    spec.callback = [](void*, uint8_t* to, int size) { Mixer::speaker.Mix(reinterpret_cast<int16_t*>(to), size_t(size) / 4); };
    Mixer::device = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
    if (!Mixer::device) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    Mixer::PauseDevice();
    return true;
}
void CloseDevice() {
    if (!Mixer::device) return;
    SDL_CloseAudioDevice(std::exchange(Mixer::device, 0));
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    Mixer::speaker = {};
}
void OffScreen(bool off) {
    if (std::exchange(Mixer::offScreen, off) == off) return;
    if (off) Mixer::FadeOut();
    else Mixer::returned = Time::pictureCount() + 1;
    Mixer::PauseDevice();
}

void Record(const std::string& path) {
    if (Mixer::file.is_open()) {
        Mixer::Header();
        Mixer::file.close();
        if (!Mixer::file) LogError("the sound can't be written to its end");  // a full disk
        Mixer::recorder = {};
    }
    if (path.empty()) return;
    Mixer::file.open(path, std::ios::binary | std::ios::trunc);
    if (!Mixer::file) return LogError("no sound can be written to " + path);
    Mixer::written = 0;
    Mixer::Header();
}

}

// ---- sources -----------------------------------------------------------------------------------------------------------------

// A tune is longer than a hit, and ends; an explosion is none.
static void NoteTune(const AudioSource& by, const AudioClip& clip) {
    if (by.mark().guests() && clip.length() > 0.6f && !clip.recording->noise) guestsTune = Time::unscaledTime();
}

void AudioSource::clip(Ref<AudioClip> c) {
    if (c == main_.clip) return;
    main_.clip = c;
    status_ = Status::Stopped;
    main_.at = 0;
}
void AudioSource::Play() {
    if (!main_.clip || !activeAndEnabled()) return;
    const double now = Time::unscaledTime();
    // Of a shower of coins, each would cut off the last before it is heard.
    if (status_ != Status::Playing || now - main_.begun >= Moment) {
        main_.number = ++Mixer::lastVoice;
        main_.begun = now;
    }
    if (status_ == Status::Playing || status_ == Status::Ended) main_.at = 0;
    status_ = Status::Playing;
    if (!loop) NoteTune(*this, *main_.clip);
}
int AudioSource::PlayOnce(Ref<AudioClip> c, float scale, float from) {
    if (!c || !activeAndEnabled()) return 0;
    held_ = false;
    once_.Add({c, scale, from, ++Mixer::lastVoice});
    NoteTune(*this, *c);
    return Mixer::lastVoice;
}
void AudioSource::StopOnce(int number) {
    std::erase_if(once_, [&](auto& voice) { return voice.number == number; });
}
void AudioSource::Stop() {
    status_ = Status::Stopped;
    main_.at = 0;
    held_ = false;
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
float AudioSource::time() const { return float(main_.at); }
void AudioSource::time(float seconds) {
    if (!Usable("a sound's time", seconds)) return;
    main_.at = Clamp(seconds, 0.f, main_.clip ? main_.clip->length() : 0.f);
    main_.number = ++Mixer::lastVoice;
    main_.begun = 0;
    if (status_ == Status::Ended) status_ = Status::Stopped;
}

void AudioSource::OnEnable() {
    Mixer::sources.Add(this);
    if (playOnEnable) Play();
}
void AudioSource::OnDisable() {
    Mixer::sources.Remove(this);
    Stop();
}

}

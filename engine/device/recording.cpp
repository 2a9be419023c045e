#include "engine/device/recording.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "engine/device/sound.h"
#include <SDL.h>
#include <random>
#include <vorbis/vorbisfile.h>

DESCRIBE(engine::AudioClip, engine::Asset) { VIEWS(length) }

namespace engine {

float AudioClip::length() const { return recording ? float(recording->count) / float(recording->rate) : 0; }

static Ref<AudioClip> MakeClip(Recording&& r) {
    if (r.packed.empty()) r.count = r.samples.size() / 2;
    auto clip = New<AudioClip>();
    clip->recording = std::make_shared<Recording>(std::move(r));
    return clip;
}

// ---- notes -------------------------------------------------------------------------------------------------------------------

struct Glide {
    float hertz, endHertz, seconds;  // it glides to `endHertz`
};

// A plucked note dies away. Noise is the duller the lower it is. A glide that begins where the last one ended goes on with its wave,
// and so does a loop that begins again.
static Recording PlayTune(const std::vector<Glide>& notes, const std::string& wave, float volume, bool plucked, bool loops) {
    Recording r{.noise = wave == "noise"};
    size_t length = 0;  // known first, or a long tune is moved again and again
    for (auto& n : notes) length += size_t(std::max(n.seconds * r.rate, 0.f));
    r.samples.reserve(length * 2);
    std::minstd_rand noise;  // not the game's generator: loading a sound must not change its run
    float turn = 0, hiss = 0, slip = 0;
    auto glides = [&](size_t i) { return notes[i].hertz != notes[i].endHertz; };
    auto joins = [&](size_t i) {
        return i % notes.size() ? notes[i - 1].endHertz == notes[i].hertz && (glides(i - 1) || glides(i)) : loops;
    };
    auto play = [&] {
        for (size_t n = 0; n < notes.size(); ++n) {
            const auto [hertz, endHertz, seconds] = notes[n];
            const int count = int(seconds * r.rate), fade = std::min(count / 4 + 1, r.rate / 100);  // without clicks
            const bool fadesIn = plucked || !joins(n), fadesOut = plucked || !joins(n + 1);
            for (int i = 0; i < count; ++i) {
                float done = float(i) / count, step = Lerp(hertz, endHertz, done) / r.rate, v = std::sin(turn * 2 * Pi);
                if (hertz <= 0) v = 0;
                else if (wave == "square") {  // its edges are rounded over a sample on each side: sharper ones hiss
                    const float edge = Clamp((std::fabs(std::fabs(turn - 0.25f) - 0.5f) - 0.25f) / step, -1.f, 1.f);
                    v = 0.6f * edge * (2 - std::fabs(edge));
                } else if (wave == "noise")
                    v = (hiss = Lerp(hiss, float(noise() % 2001) / 1000 - 1, step * 2 * Pi)) / std::sqrt(Clamp(step * Pi, 0.01f, 1.f));
                v *= volume * (plucked ? (1 - done) * (1 - done) : 1);
                if (fadesIn) v *= std::min(1.f, float(i) / fade);
                if (fadesOut) v *= std::min(1.f, float(count - i) / fade);
                r.samples.insert(r.samples.end(), 2, int16_t(Clamp(v, -1.f, 1.f) * 32767));
                turn += step + slip;
                turn -= std::floor(turn);
            }
        }
    };
    play();
    if (loops) {  // once more, in whole waves and from the noise of its end
        slip = (std::round(turn) - turn) / (float(r.samples.size()) / 2);
        turn = 0;
        noise.seed();
        r.samples.clear();
        play();
    }
    return r;
}
Ref<AudioClip> AudioClip::Beep(const std::string& name, float hertz, float seconds) {
    auto clip = MakeClip(PlayTune({{hertz, hertz, seconds}}, "sine", 0.2f, false, false));
    clip->name(name);
    return clip;
}

static Ref<AudioClip> ReadNotes(const std::string& bytes, const std::string& path) {
    if (bytes.find('\0') != bytes.npos) throw Error("a recording is Ogg Vorbis or WAV, whatever the file's ending");
    auto json = Json::Parse(bytes, path);
    const JsonReading reading{.file = path};
    reading.WarnOfOthers(json, {"name", "notes", "wave", "volume", "plucked", "loops"});
    const std::string wave = json["wave"].text("sine");
    if (wave != "sine" && wave != "square" && wave != "noise") reading.Fail(json["wave"], "a wave is sine, square or noise");
    std::vector<Glide> notes;
    for (auto& n : json["notes"].items()) {
        if (!n[0].isNumber()) reading.Fail(n, "a note is [hertz, seconds]");
        notes.push_back({float(n[0].number()), float(n[2].number(n[0].number())), float(n[1].number(0.1))});
        if (notes.back().seconds > 600) reading.Fail(n, "a note lasts ten minutes at the most");
    }
    auto clip = MakeClip(PlayTune(notes, wave, float(json["volume"].number(0.5)), json["plucked"].boolean(), json["loops"].boolean()));
    clip->name(json["name"].text());  // without one it goes by its file
    return clip;
}
static const BuiltIn beep("beep", classOf<AudioClip>, [](const std::string& rest) -> Ref<Object> {
    const auto words = Split(rest, ",");
    auto Number = [&](int i, double otherwise) { return float(i < words.count() ? ToNumber(words[i]).value_or(otherwise) : otherwise); };
    return AudioClip::Beep("beep " + rest, Number(0, 440), Number(1, 0.1));
});

// ---- WAV ---------------------------------------------------------------------------------------------------------------------

static Ref<AudioClip> ReadWav(const std::string& bytes) {
    SDL_AudioSpec spec;
    uint8_t* data = nullptr;
    uint32_t size = 0;
    if (!SDL_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1, &spec, &data, &size)) throw Error(SDL_GetError());
    std::unique_ptr<uint8_t, decltype(&SDL_FreeWAV)> owned(data, SDL_FreeWAV);
    if (!size) throw Error("there is no sound in this WAV");
    SDL_AudioCVT convert;
    if (SDL_BuildAudioCVT(&convert, spec.format, spec.channels, spec.freq, AUDIO_S16SYS, 2, spec.freq) < 0) throw Error(SDL_GetError());
    std::vector<uint8_t> room(size_t(size) * size_t(std::max(convert.len_mult, 1)));
    std::copy_n(data, size, room.begin());
    convert.buf = room.data();
    convert.len = int(size);
    convert.len_cvt = int(size);
    if (convert.needed && SDL_ConvertAudio(&convert)) throw Error(SDL_GetError());
    Recording r{.rate = spec.freq};
    r.samples.resize(size_t(convert.len_cvt) / 4 * 2);
    std::memcpy(r.samples.data(), room.data(), r.samples.size() * 2);
    return MakeClip(std::move(r));
}

// ---- Ogg Vorbis --------------------------------------------------------------------------------------------------------------

// An open file, whose bytes somebody else keeps.
class OggVorbis {
public:
    explicit OggVorbis(const std::string& bytes) : bytes(bytes) {
        static constexpr ov_callbacks calls{Read, Seek, nullptr, [](void* o) { return long(static_cast<OggVorbis*>(o)->at); }};
        if (ov_open_callbacks(this, &file, nullptr, 0, calls)) throw Error("this is no Ogg Vorbis");
        for (int i = 0; i < ov_streams(&file); ++i)
            if (ov_info(&file, i)->channels != channels() || ov_info(&file, i)->rate != rate()) {
                ov_clear(&file);
                throw Error("the channels or the rate change within this Ogg Vorbis");
            }
    }
    OggVorbis(const OggVorbis&) = delete;
    ~OggVorbis() { ov_clear(&file); }

    int channels() { return ov_info(&file, 0)->channels; }
    int rate() { return int(ov_info(&file, 0)->rate); }
    size_t count() { return size_t(std::max<ogg_int64_t>(ov_pcm_total(&file, -1), 0)); }
    void GoTo(size_t sample) { ov_pcm_seek(&file, ogg_int64_t(sample)); }

    // Adds some more samples; 0 at the end, below 0 where the file is damaged.
    long Unpack(std::vector<int16_t>& to) {
        int16_t some[4096];
        int stream, sides = channels();
        long got;
        do got = ov_read(&file, reinterpret_cast<char*>(some), sizeof some, 0, 2, 1, &stream);
        while (got == OV_HOLE);
        for (int i = 0; i < got / 2; i += sides) {
            to.push_back(some[i]);
            to.push_back(some[i + (sides > 1)]);
        }
        return got;
    }

private:
    static size_t Read(void* to, size_t size, size_t count, void* o) {
        auto& in = *static_cast<OggVorbis*>(o);
        size_t n = std::min(size * count, in.bytes.size() - in.at);
        std::memcpy(to, in.bytes.data() + in.at, n);
        in.at += n;
        return n / std::max<size_t>(size, 1);
    }
    static int Seek(void* o, ogg_int64_t by, int from) {
        auto& in = *static_cast<OggVorbis*>(o);
        ogg_int64_t to = by + ogg_int64_t(from == SEEK_SET ? 0 : from == SEEK_CUR ? in.at : in.bytes.size());
        if (to < 0 || to > ogg_int64_t(in.bytes.size())) return -1;
        in.at = size_t(to);
        return 0;
    }
    const std::string& bytes;
    size_t at = 0;
    OggVorbis_File file;
};

static Ref<AudioClip> ReadOgg(const std::string& bytes) {
    constexpr size_t LongestUnpacked = 10;  // seconds
    OggVorbis file(bytes);
    Recording r{.rate = file.rate(), .count = file.count()};
    if (!r.count) throw Error("there is no sound in this Ogg Vorbis");
    file.GoTo(0);  // a short one with a picture or a second part stands behind its beginning
    if (r.count > LongestUnpacked * size_t(r.rate)) r.packed = bytes;
    else
        while (long got = file.Unpack(r.samples))
            if (got < 0) throw Error("this Ogg Vorbis is damaged");
    return MakeClip(std::move(r));
}

RecordingReader::RecordingReader(std::shared_ptr<const Recording> r)
    : recording(std::move(r)), data(recording->samples.data()), size(recording->samples.size() / 2) {
    if (!recording->packed.empty()) packed = std::make_unique<OggVorbis>(recording->packed);
}
RecordingReader::RecordingReader(RecordingReader&&) = default;
RecordingReader& RecordingReader::operator=(RecordingReader&&) = default;
RecordingReader::~RecordingReader() = default;

void RecordingReader::Unpack(size_t i) {
    constexpr size_t Piece = 4096;
    if (size && i == begin + size) {  // goes on; the last ones stay, as four neighbours are read in turn
        piece.erase(piece.begin(), piece.end() - 2 * 3);
        begin = i - 3;
    } else {
        piece.clear();
        begin = i - std::min(i, Piece / 2);  // who plays backwards finds the next ones too
        packed->GoTo(begin);
    }
    while (piece.size() < 2 * Piece && packed->Unpack(piece) > 0) {}
    piece.resize(std::max(piece.size(), 2 * Piece));  // what is damaged is silent
    data = piece.data();
    size = piece.size() / 2;
}

// Its first bytes tell what a file is: notes may stand in for a recording, under its name.
static const Importer clips({".sound", ".wav", ".ogg", ".mp3"}, classOf<AudioClip>,
                            [](const std::string& bytes, const std::string& path) -> Ref<Object> {
                                if (bytes.empty()) throw Error("this file is empty");
                                if (bytes.starts_with("RIFF")) return ReadWav(bytes);
                                if (bytes.starts_with("OggS")) return ReadOgg(bytes);
                                return ReadNotes(bytes, path);
                            });

}

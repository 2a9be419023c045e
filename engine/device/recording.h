#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// What a clip plays, in stereo. Threads share it, and so do a clip's copies: it never changes.
namespace engine {

struct Recording {
    int rate = 22050;
    size_t count = 0;              // samples of each side
    std::vector<int16_t> samples;  // left, right, left …; none while it stays packed
    std::string packed;            // a long Ogg Vorbis
    bool noise = false;            // no notes
};

// Reads one for one listener. Of a packed one it keeps the piece around what was read last.
class RecordingReader {
public:
    explicit RecordingReader(std::shared_ptr<const Recording> recording);
    RecordingReader(RecordingReader&&);
    RecordingReader& operator=(RecordingReader&&);
    ~RecordingReader();

    bool operator==(const RecordingReader& other) const { return recording == other.recording; }  // the same recording
    size_t count() const { return recording->count; }
    int rate() const { return recording->rate; }
    const int16_t* At(size_t i) {  // left and right; good until the next call
        if (i - begin >= size) Unpack(i);
        return data + 2 * (i - begin);
    }

private:
    void Unpack(size_t i);
    std::shared_ptr<const Recording> recording;
    std::unique_ptr<class OggVorbis> packed;
    std::vector<int16_t> piece;
    const int16_t* data;
    size_t begin = 0, size;
};

}

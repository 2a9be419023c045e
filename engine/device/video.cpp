#include "engine/device/video.h"
#include "engine/core/clock.h"

namespace engine {

DESCRIBE(VideoPlayer, Component) {
    ORDER(-10)  // who follows the film reads this frame's time
    FIELDS(clip, length, playOnEnable, loop, playbackSpeed, started, loopPointReached, errorReceived)
    VIEWS(time, isPlaying)
    METHODS(Play, Pause, Stop)
}

void VideoPlayer::OnEnable() {
    if (playOnEnable) Play();
}
void VideoPlayer::Play() {
    if (playing_) return;
    if (length > 0 && time_ >= length) time_ = 0;  // it has ended
    playing_ = starts_ = true;
}
void VideoPlayer::TellStart() {
    if (playing_ && std::exchange(starts_, false)) started(Ref(this));
}
void VideoPlayer::Update() {
    TellStart();
    if (!playing_) return;
    time_ += Time::frameTime() * playbackSpeed;
    if (time_ < length || length <= 0) return;
    time_ = loop ? 0 : length;
    playing_ = loop;
    loopPointReached(Ref(this));
}

}

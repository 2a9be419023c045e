#pragma once
#include "engine/core/scene.h"

namespace engine {

// Keeps the time of a film and tells of its start and end. Nothing is decoded: films are content that comes from elsewhere.
class VideoPlayer : public Component {
public:
    std::string clip;  // an asset's path
    float length = 0;  // seconds
    bool playOnEnable = true, loop = false;
    float playbackSpeed = 1;
    Event<Ref<VideoPlayer>> started;           // soon after each Play: who comes with the film hears it, too
    Event<Ref<VideoPlayer>> loopPointReached;  // its end
    Event<Ref<VideoPlayer>, std::string> errorReceived;

    double time() const { return time_; }  // seconds
    void time(double v) { time_ = v; }
    bool isPlaying() const { return playing_; }
    void Play();
    void Pause() { playing_ = false; }
    void Stop() {
        playing_ = false;
        time_ = 0;
    }

    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void Update() override;
    void LateUpdate() override { TellStart(); }

private:
    void TellStart();
    double time_ = 0;
    bool playing_ = false, starts_ = false;  // starts: `started` is due
};

}

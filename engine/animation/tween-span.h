#pragma once
#include "engine/animation/tween.h"

namespace engine::Tweens {

int64_t Made();  // how many so far, delayed calls and sequences included

// The tweens that were made between two readings of Made(): for a guest that must leave the others alone.
struct Span {
    int64_t from = 0, to = INT64_MAX;
    bool sparesTemplates = false;  // those of TweenAnimation components, which nobody would start again

    void Kill(bool complete = false) const;
    void Pause() const;
    void Play() const;
};
void MarkOfTemplate(const Tween& tween);
void ShowWaiting();  // what comes from its end waits there
struct AtHome {      // but while one of these lives it stands at home, where it can be copied and laid out anew
    explicit AtHome(bool onCanvases = false);
    ~AtHome();
    std::vector<std::shared_ptr<Tween::State>> waiting;
};
struct AsSeen {  // while scripts run, for fingers
    AsSeen();
    ~AsSeen();
    bool scriptsRun;
};
void Undo(const Tween& tween);  // killed, and what it was still moving stands where it was found

}

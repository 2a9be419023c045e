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
// What comes from its end is seen and touched there while it waits. For everybody else it still stands at home.
void ShowWaiting();
void BringHome();
void Undo(const Tween& tween);  // killed, and what it was still moving stands where it was found

}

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
// What comes from its end is there before it is seen: while it waits, and when it was made after this frame's pass.
void BeginFrom();
std::shared_ptr<void> AtHome();  // while this is held, it stands where it will arrive, to be copied or laid out anew
void Undo(const Tween& tween);   // killed, and what it was still moving stands where it was found

}

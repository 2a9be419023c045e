#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/rope_and_water/pellivar/MyGameManager.h"

namespace Pellivar {

// The liquid's surface in one part of a bottle with two tubes: an ellipse that goes to the height of a level and is as wide there as
// the bottle.
class SurfaceGauge : public Component {
public:
    int numtype = 6;  // the bottle's shape
    Ref<Transform> yuana;
    float maxgao = 0;    // the highest place; in the chamber, that of a full one
    float maxgaoss = 0;  // that of a full tube

    void Showset(float jindu, bool flag, float timenum);  // flag: clean water
    void Hideyuan() { yuana->object->SetActive(false); }
    void Onset(int type) { numtype = type; }
    virtual Vector2 GetXzhou(float level) const = 0;  // sideways from the middle, and the width
    virtual float Getgao() const { return -1; }       // its height as a part of the width, where that changes

protected:
    SurfaceGauge() = default;
    virtual bool InChamber() const { return false; }
    float OfWideTubes() const { return numtype == 10 ? 0.29054055f : -1; }
};

// Of the chamber at the bottom, of tube 1, of tube 2, and of the part of tube 1 that is higher than tube 2.
class DuoYuanA : public SurfaceGauge {
public:
    Vector2 GetXzhou(float level) const override;

private:
    bool InChamber() const override { return true; }
};
class DuoYuanB : public SurfaceGauge {
public:
    Vector2 GetXzhou(float level) const override;
    float Getgao() const override { return OfWideTubes(); }
};
class DuoYuanC : public SurfaceGauge {
public:
    Vector2 GetXzhou(float level) const override;
    float Getgao() const override { return OfWideTubes(); }
};
class DuoYuanD : public SurfaceGauge {
public:
    Vector2 GetXzhou(float level) const override;
};

// The last step whose bound is reached; the first below all bounds. Nothing for a shape without steps.
template<class T> struct Step {
    float from;
    T value;
};
template<class T> T StepAt(const std::map<int, List<Step<T>>>& shapes, int shape, float level) {
    T found{};
    if (auto steps = shapes.find(shape); steps != shapes.end()) {
        found = steps->second[0].value;
        for (auto& s : steps->second)
            if (level >= s.from) found = s.value;
    }
    return found;
}

}

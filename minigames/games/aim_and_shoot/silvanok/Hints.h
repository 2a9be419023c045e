#pragma once
#include "engine/ui/graphic.h"

// The arrow counter, the hints, and what moves them.
namespace Silvanok {
using namespace engine;

// Shows how many arrows are left.
class JianUI : public Component {
public:
    Ref<Text> jianshunum;

    void Awake() override;
    void Start() override { ShowJian(); }
    void ShowJian();
};

// Tells that a crossbow has woken up.
class PaoTaiTishi : public Component {
public:
    Ref<Text> tex;
    Ref<SceneObject> texnode;

    void Awake() override;
    void Start() override;
    void ShowTishi();
};

// Tells how to play, in the first levels and until the first touch.
class TiShiYindao : public Component {
public:
    Ref<SceneObject> shangtishi;  // shown with it

    void Awake() override;
    void Start() override;
    void OnHide();
};

// The line at the bottom of levels 1, 2 and 5.
class XiaTishi : public Component {
public:
    Ref<Text> tex;

    void Start() override;
};

// Moves a number to and fro.
class Swing : public Component {
public:
    float numspeed = 1;  // its sign is the direction

protected:
    float Step(float value, float rate, float low, float high);  // what to add in this frame
};

// Bobs by 10.
class UpDownAni : public Swing {
public:
    float miny = 0, maxy = 0;
    bool isdon = true;

    void Awake() override;
    void Update() override;
};

// Slides sideways.
class HuaDong : public Swing {
public:
    int nummin = 0, nummax = 0;

    void Update() override;
};

// Makes something swell and shrink.
class Scaling : public Swing {
public:
    Ref<Transform> img;

    void Update() override { img->localScale(img->localScale() + Vector3::one * Step(img->localScale().x, 1, 1, 1.3f)); }
};

}

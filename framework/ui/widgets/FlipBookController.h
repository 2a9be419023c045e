#pragma once
#include "engine/draw/renderer.h"
#include "engine/ui/graphic.h"

namespace Dravo::UI {
using namespace engine;

// Moves and scales its object between rest and a selected state.
class ImageSelectAnimation : public Component {
public:
    enum class Phase { NONE, SELECT, UNSELECT };
    float m_FadeDuration = 0.1f;
    Vector3 m_OriginalPos, m_PosOffset, m_OriginalScale{1, 1, 1}, m_ScaleFactor{1, 1, 1};
    RoutineHandle m_Tween;
    Phase m_Phase = Phase::NONE;

    void Select();
    void UnSelect();
    void SelectImmediately();
    void UnSelectImmediately();
    void Start() override;
    void OnDisable() override;

private:
    struct Pose {
        Vector3 position, scale;
    };
    Pose Rest() const { return {m_OriginalPos, m_OriginalScale}; }
    Pose Selected() const { return {m_OriginalPos + m_PosOffset, m_OriginalScale * m_ScaleFactor}; }
    void Set(const Pose& pose);
    Routine Move(Pose from, Pose to);
    bool started_ = false;
};

// Turns the pages of a book, round and round, until it is asked to stop: then a few more, and the last one.
class FlipBookController : public Component {
public:
    enum class FlippingState { Flipping, WaitForLast, Lastpage };
    using FlipBookEventHandler = Callback<void()>;
    Ref<Material> cover_material;
    List<Ref<Material>> page_material;  // at least two
    Ref<SkinnedMeshRenderer> mesh;      // the page that turns
    Ref<MeshRenderer> di_mesh;          // the one below
    int minLoop = 0;                    // flips after the request to stop
    int di_index = 0, loopCount = 0;
    Ref<Image> image;  // shown while the book turns
    FlipBookEventHandler onFlipEnd;
    FlippingState state = FlippingState::Flipping;

    void Stop(FlipBookEventHandler handler);
    void OnFlip();  // the page's animation calls these
    void OnFlipLast();
    void FlipToNext();
    void CallBack();
    void OnEnable() override;

private:
    void End();
};

}

#include "minigames/games/line_drawing/meridole/Guide.h"
#include "engine/draw/camera.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(Meridole::Guide, Component) {
    FIELDS(targetScale)
    METHODS(DelaySet)
}
DESCRIBE(Meridole::location, Component) {}
DESCRIBE(Meridole::Panel, Component) {
    FIELDS(Vic, Fal)
    METHODS(Victory, Failed)
}
DESCRIBE(Meridole::ScaleAnim, Component) { STATE(enlargetime) }
DESCRIBE(Meridole::firework, Component) {}
DESCRIBE(Meridole::Watereffect, Component) { STATE(onshow, ftime) }
DESCRIBE(Meridole::Adaptive, Component) {}
DESCRIBE(Meridole::Blur, Component) { FIELDS(iterations, blurSpread, material) }

namespace Meridole {

void Guide::DelaySet() {
    if (Wanted()) transform->localScale(Vector3::one * targetScale);
}
void Guide::Update() {
    if (!Wanted() || root->canMove()) transform->localScale({});
}

void location::Update() {
    if (root->nDrawtime > 0) object->SetActive(false);
}

void Panel::Show(bool won) {
    Vic->SetActive(won);
    Fal->SetActive(!won);
}

void ScaleAnim::Start() { transform->localScale(Vector3::one * Time::frameTime()); }
void ScaleAnim::Update() {
    if (enlargetime >= 91) return;
    ++enlargetime;
    transform->localScale(transform->localScale() + Vector3::one * Time::frameTime());
}

void firework::FixedUpdate() {
    if (!root->CountOver || root->Shows("Lose") || steps_ > 120) return;
    ++steps_;
    for (auto& fountain : transform->children()) {
        fountain->object->SetActive(true);
        if (steps_ > 120) fountain->GetComponent<ParticleSystem>()->loop = false;
    }
}

// ---- water -----------------------------------------------------------------------------------------------------------------------

constexpr float FramesBetweenSplashes = 100;

void Watereffect::Update() {
    ftime += onshow;
    if (ftime <= FramesBetweenSplashes) return;
    ftime = 0;
    transform->child(1)->GetComponent<ParticleSystem>()->Play();
}
void Watereffect::OnCollisionEnter(const Collision& hit) {
    if (hit.object->tag != "tag20") return;
    transform->child(1)->object->SetActive(true);
    onshow = true;
}
void Watereffect::OnCollisionExit(const Collision& hit) {
    if (hit.object->tag != "tag20") return;
    onshow = false;
    ftime = FramesBetweenSplashes + 1;
}

// ---- the camera ------------------------------------------------------------------------------------------------------------------

void Adaptive::Start() {
    constexpr float widest = 750.f / 1334;
    GetComponent<Camera>()->fieldOfView *= std::max(1.f, widest / Screen::aspect());
}

void Blur::Start() {
    if (!material || !material->shader()->isSupported) enabled(false);
}

void Blur::OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) {
    const int width = std::max(from->width() / 4, 1), height = std::max(from->height() / 4, 1);
    Ref<RenderTexture> last = from;
    for (int pass = -1; pass < iterations; ++pass) {  // the first makes it smaller
        auto next = RenderTexture::GetTemporary(width, height);
        material->SetFloat("_Offset", pass < 0 ? 1 : 0.5f + float(pass) * blurSpread);
        Blit(last, next, material);
        if (last != from) RenderTexture::ReleaseTemporary(last);
        last = next;
    }
    Blit(last, to);
    RenderTexture::ReleaseTemporary(last);
}

}

/*
 * What the player sees and hears is steered here: the camera, the start button and its guides, the
 * sounds, the hint for drawing and the flowing water. Other code sets the camera's targets, offset
 * and speed, and its Update moves it accordingly in each frame. The guides run on endless tweens,
 * which have to be killed by their target before the same object is moved or hidden. The hint
 * stays until the first stroke begins, then takes itself off the drawing event.
 */
#include "minigames/games/block_and_path/belquon/View.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/draw/screen.h"
#include "minigames/games/block_and_path/belquon/BelquonEnter.h"
#include "minigames/games/block_and_path/belquon/Drawing.h"
#include "minigames/games/block_and_path/belquon/GameManager.h"

using namespace engine;

DESCRIBE(Belquon::CameraController, Component) {
    ORDER(Belquon::FirstOrder)
    STATICS(Instance)
    FIELDS(target1, target2, offset, rot)
    STATE(targetpos, dOff, isChange, speed, isend)
    OVERLOAD(ChangeTarget, void(Ref<SceneObject>))
    OVERLOAD(ChangeTarget, void(Ref<SceneObject>, Ref<SceneObject>))
    OVERLOAD(FocusTarget, void())
    OVERLOAD(FocusTarget, void(float, float, float))
    METHODS(Change, ChangePosition, ChangeRotation, ChangeSpeed)
}
DESCRIBE(Belquon::UIManager, Component) {
    ORDER(Belquon::FirstOrder)
    STATICS(Instance)
    FIELDS(UICamera, startButton, background, inkImg, EnemyImg, GuideF, GuideC, GuideT, canvasScaler, portraitCamera)
    STATE(fvec, buttonOscale)
    METHODS(ShowStartButton, HideBackground, HideGuild, ChangeInkFillAmount, IsPad)
}
DESCRIBE(Belquon::AudioManager::AudioType) {
    VALUES(bo, buble, click, engine, crash, kill, waterfall, Fallin, Lose, Win, draw, gear, geardie1, geardie2)
}
DESCRIBE(Belquon::AudioManager, Component) {
    ORDER(Belquon::FirstOrder)
    STATIC_ALIAS(instance, Instance)
    FIELDS(audioSources)
    METHODS(PlayAudio, StopAudio)
}
DESCRIBE(Belquon::Level1Guide, Component) {
    FIELDS(targetArr, hand, guideLine)
    METHODS(HideGuide, WorldToScreenPoint, ScreenPointToUIPoint)
}
DESCRIBE(Belquon::WaterBehaviour, Component) { STATE(meshRenderer, material) }

namespace Belquon {

// ---- the camera ------------------------------------------------------------------------------------------------------------------

void CameraController::Awake() {
    WithInstance::Awake();
    constexpr float UsualShape = 1334.f / 750, LeastView = 60, MostView = 72;
    dOff = offset;
    auto own = camera();
    // Taller screens get a wider view, within limits. 750 by 1334 gives 60, 750 by 1624 would give
    // 73 and is held at 72, and 768 by 1024 would give 45 and is raised to 60.
    own->fieldOfView = Clamp(float(Screen::height) / float(Screen::width) / UsualShape * LeastView, LeastView, MostView);
    own->cullingMask = LayerMask({"L13", "L16"});
    auto strokes = CreateObject("Strokes", transform)->AddComponent<Camera>();  // over all else
    strokes->fieldOfView = own->fieldOfView;
    strokes->cullingMask = LayerMask({"L14"});
    strokes->depth = 1;
    // Clearing only the depth keeps the picture of the first camera, while nothing in it can cover
    // the strokes.
    strokes->clearFlags = ClearFlags::Depth;
}

void CameraController::Update() {
    if (!target1) return;
    const float step = Clamp01(Time::frameTime() * speed);
    const auto at = target1->transform->position(), here = transform->position();
    if (isChange && target2) {
        const auto way = target2->transform->position() - at;
        // Half way between the two along z, but at the first one's x and y. With targets at z = 2
        // and z = 6 the point moves on by 2, and the distance of 4 puts the camera another 6 away.
        targetpos = at + offset + Vector3::forward * (way.z * 0.5f);
        const auto back = transform->TransformDirection(transform->right()) * (way.length() * 1.5f);
        // With one target the camera sticks to it without delay until FocusTarget sets isend; from
        // then on it glides there.
        transform->position(Vector3::Lerp(here, targetpos + back, step));
    } else transform->position(isend ? Vector3::Lerp(here, at + offset, step) : at + offset);
    transform->rotation(Quaternion::Slerp(transform->rotation(), Quaternion::Euler(rot), 2 * Time::frameTime()));
}

void CameraController::ChangePosition(float x, float y, float z, bool asDefault) {
    offset = {x, y, z};
    // An offset that isn't meant as the default leaves dOff as it was, so the default can still be
    // told from the present one.
    if (asDefault) dOff = offset;
}

void CameraController::ChangeSpeed(float newSpeed, float time) {
    auto self = Ref(this);
    // Kept in tweener so that FocusTarget can stop it.
    tweener =
        Tweens::Value([self] { return self->speed; }, [self](float v) { self->speed = v; }, newSpeed, time, self).SetEase(Ease::Linear);
}

void CameraController::FocusTarget() {
    // A change of speed that is still running would go on overwriting the speed set below.
    tweener.Kill();
    isChange = false;
    isend = true;
    speed = 2;
}

void CameraController::FocusTarget(float x, float y, float z) {
    FocusTarget();
    offset = {x, y, z};
}

// ---- the screen ------------------------------------------------------------------------------------------------------------------

constexpr float Beat = 0.5f;

// Swings for ever, half a second each way, until KillTarget stops it.
static void Pulse(Ref<Transform> t, Vector3 to) { Tweens::ScaleTo(t, to, Beat).SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo); }

void UIManager::Start() {
    constexpr float UsualShape = 0.5622189f;
    startButton->onClick.Add({this, &UIManager::Clicked});
    // Scale and place are noted before any tween changes them. The button's pulse is measured from
    // this scale, and HideBackground puts the finger back at this place.
    buttonOscale = startButton->transform->localScale();
    fvec = GuideF->transform->localPosition();
    auto picture = EnemyImg->transform->Find("RawImage");
    if (portraitCamera) portraitCamera->targetTexture = RenderTexture::Create(256, 256);
    if (portraitCamera) picture->GetComponent<RawImage>()->texture(portraitCamera->targetTexture);
    // Narrow screens keep the layout as it is. 750 by 1334 is just at the limit and returns here,
    // while 768 by 1024 has 0.75 and goes on to the wider layout.
    if (Screen::aspect() <= UsualShape) return;
    canvasScaler->match(1);
    auto text = EnemyImg->transform->Find("Text");
    text->localPosition({13.8f, 111.2f, 0});
    text->GetComponent<Text>()->fontSize(25);
    picture->localPosition({0, -5.5f, 0});
}

void UIManager::Clicked() {
    // Balls of the drawing are still to appear, so the cart isn't complete and the click is
    // ignored.
    if (GameManager::Instance->isCreatBall != 0) return;
    startButton->object->SetActive(false);
    GameManager::Instance->GameStart();
    PlayAudio(AudioManager::AudioType::click);
}

void UIManager::ShowStartButton() {
    startButton->object->SetActive(true);
    PointAtStart();
}

void UIManager::PointAtStart() {
    if (BelquonEnter::Instance()->levelId > 1) return;  // there a cart needs a shield, too
    // Once the finger is shown the pulses must not be started again. Its goal is taken from the
    // present scale, so a second start could grow from 1.1 to 1.21.
    if (GuideF->object->activeSelf() || !GameManager::Instance->itemParent->HoldsTogether()) return;
    for (auto& shown : {GuideF->object, GuideC->object}) shown->SetActive(true);
    GuideC->transform->localScale(Vector3::one);
    Pulse(GuideC->transform, Vector3::one * 0.8f);
    Pulse(GuideF->transform, GuideF->transform->localScale() * 1.1f);
    Pulse(startButton->transform, buttonOscale * 1.1f);
}

void UIManager::HideBackground() {
    constexpr float Side = 200, There = 0.6f, Across = 1.2f;
    for (auto& hidden : {background->object, inkImg->transform->parent()->object, EnemyImg->object, GuideC->object})
        hidden->SetActive(false);
    auto finger = GuideF->transform;
    finger->object->SetActive(true);
    // The old pulses end first, so that the button and the guides are no longer scaled while the
    // finger takes up its new movement.
    for (auto& still : {GuideC->transform, finger, startButton->transform}) Tweens::KillTarget(still);
    finger->localPosition(fvec);
    // One way to the left edge, then back and forth between −200 and 200. From x = 0 both parts
    // run at the same pace: 200 in 0.6 seconds and 400 in 1.2.
    Tweens::LocalMoveX(finger, -Side, There).SetEase(Ease::Linear).OnComplete([finger] {
        Tweens::LocalMoveX(finger, Side, Across).SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
    });
    GuideT->object->SetActive(true);
}

void UIManager::HideGuild() {
    Tweens::KillTarget(GuideF->transform);
    GuideF->object->SetActive(false);
    GuideT->object->SetActive(false);
}

bool UIManager::IsPad() const {
    constexpr float PadInches = 7;
    const float diagonal = Vector2(float(Screen::width), float(Screen::height)).length();
    // Either the model's name or the size is enough. A screen of 1536 by 2048 at 264 dpi has a
    // diagonal of 2560 pixels, or 9.7 inches, and counts as a pad.
    return Trim(Lower(Device::model())).starts_with("ipa") || diagonal / Screen::dpi >= PadInches;
}

// ---- sounds ----------------------------------------------------------------------------------------------------------------------

void AudioManager::Start() {
    for (auto& source : audioSources) source->volume = BelquonEnter::bgmVolume;
}

void AudioManager::PlayAudio(AudioType type, bool loop) {
    // The enum's value is the index, so the list of sources has to follow the enum's order and
    // hold an entry for each sound that is played.
    auto source = audioSources[int(type)];
    // Without loop the source keeps whatever setting it has.
    if (loop) source->loop = true;
    source->Play();
}

void AudioManager::StopAudio(AudioType type) { audioSources[int(type)]->Stop(); }

// ---- the guide -------------------------------------------------------------------------------------------------------------------

void Level1Guide::Start() {
    hand->object->SetActive(false);
    guideLine->SetActive(false);
    LTimer::CreateTimer(this, 0.1f, {this, &Level1Guide::ShowGuide});
}

void Level1Guide::ShowGuide() {
    constexpr float Round = 5;
    hand->object->SetActive(true);
    guideLine->SetActive(true);
    auto at = [this](int i) { return targetArr[i]->transform->position(); };
    // Needs at least three targets. The first point is raised by half a unit in the world, before
    // it is carried over to the canvas.
    const List<Vector3> way{WorldToScreenPoint(at(0) + Vector3::up * 0.5f), WorldToScreenPoint(at(1)), WorldToScreenPoint(at(2))};
    hand->transform->position(way[0]);
    // The closed path leads from the third point back to the first, so each round of five seconds
    // joins the next without a jump.
    Tweens::PathTo(hand->transform, way, Round, {.closed = true}).SetEase(Ease::Linear).SetLoops(-1);
    DrawLineManager::Instance->OnStartDraw.Add({this, &Level1Guide::HideGuide});
}

void Level1Guide::OnDestroy() {
    // The drawing manager may be gone before the guide when the level is torn down.
    if (auto drawing = DrawLineManager::Instance) drawing->OnStartDraw.Remove({this, &Level1Guide::HideGuide});
}

void Level1Guide::HideGuide() {
    // Leaves the event at once, so later strokes don't come here again.
    DrawLineManager::Instance->OnStartDraw.Remove({this, &Level1Guide::HideGuide});
    Tweens::KillTarget(hand->transform);
    hand->object->SetActive(false);
    guideLine->SetActive(false);
}

Vector3 Level1Guide::ScreenPointToUIPoint(Ref<RectTransform> rect, Vector2 screenPoint) const {
    return DrawLineManager::Instance->ScreenPointToUIPoint(rect, screenPoint);
}

Vector3 Level1Guide::WorldToScreenPoint(Vector3 point) const {
    // From the world to pixels, then from pixels to a point on the canvas. The z comes from the
    // hand's parent, which keeps the hand in the plane of its canvas.
    const auto seen = CameraController::Instance->camera()->WorldToScreenPoint(point);
    const auto on = ScreenPointToUIPoint(As<RectTransform>(UIManager::Instance->canvasScaler->transform), {seen.x, seen.y});
    return {on.x, on.y, hand->transform->parent()->position().z};
}

void WaterBehaviour::Start() {
    meshRenderer = GetComponent<MeshRenderer>();
    material = meshRenderer->material();
}

void WaterBehaviour::Update() {
    constexpr float Flow = 0.1f;
    // Scaled by the frame time, so the pace doesn't depend on the frame rate: a tenth of the
    // texture each second, a whole one in ten.
    material->mainTextureOffset(material->mainTextureOffset() + Vector2(0, Flow * Time::frameTime()));
}

}

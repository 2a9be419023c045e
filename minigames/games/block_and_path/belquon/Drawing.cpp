/*
 * Turns the finger's way over the screen into strokes and has balls built along them. Update
 * starts a press, Draw adds points and spends ink, and lifting the finger or running dry calls
 * Build, which passes the newest line to GameManager. Each LineController signs in with the
 * manager when it wakes, so the latest one made takes the next stroke. Lines stay in their list,
 * and their index there is what the last ball later uses to clear them.
 */
#include "minigames/games/block_and_path/belquon/Drawing.h"
#include "engine/device/haptics.h"
#include "engine/draw/camera.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/block_and_path/belquon/GameManager.h"
#include "minigames/games/block_and_path/belquon/View.h"

using namespace engine;

DESCRIBE(Belquon::LineController, Component) {
    STATE(line)
    METHODS(AddPoint, MoveLastPoint, GetVec, ClearLine, NextLine)
}
DESCRIBE(Belquon::DrawLineManager, Component) {
    // Woken early, because LineController::Awake reaches for the instance.
    ORDER(Belquon::FirstOrder)
    STATICS(Instance)
    FIELDS(inkNum)
    STATE(ispress, isdraw, lineController, lastPos, fristHit, lineLength, olength, isEndDrawLine, lineControllers, SoundTime,
          isPlayingSound, OnStartDraw)
    METHODS(ScreenPointToUIPoint, EndDrawLine, SetLineRenderer, ClearAllLine, ClearLine)
}

namespace Belquon {

using Sound = AudioManager::AudioType;

void LineController::Awake() {
    line = GetComponent<LineRenderer>();
    line->castShadows = line->receiveShadows = false;
    DrawLineManager::Instance->SetLineRenderer(this);
}

void LineController::NextLine() {
    if (line->positions.empty()) return;
    // The copy wakes, signs in and so becomes the line that is drawn on. It is emptied because it
    // may carry this stroke's points; an unused line needs no successor.
    auto next = Instantiate(Ref(this), Vector3::zero, Quaternion::identity, transform->parent());
    next->ClearLine();
}

void DrawLineManager::Awake() {
    WithInstance::Awake();
    SoundTime = Time::gameTime();
}

void DrawLineManager::Update() {
    // Stands before the returns below, so the pen falls silent even when drawing is no longer
    // possible.
    if (isPlayingSound && Time::gameTime() > SoundTime) {
        isPlayingSound = false;
        StopAudio(Sound::draw);
    }
    if (!lineController || lineLength >= inkNum || Input::Axis("Mouse ScrollWheel") != 0) return;
    if (GameManager::Instance->state != GameManager::GameState::Start) return;
    if (Input::ButtonDown() && !IsPointerOverUI()) Press();
    if (ispress) {
        auto canvas = As<RectTransform>(UIManager::Instance->canvasScaler->transform);
        // Measured on the canvas and not in pixels, so a step of line_Interval follows the
        // canvas's scale.
        const auto way = ScreenPointToUIPoint(canvas, Input::pointerPosition()) - ScreenPointToUIPoint(canvas, lastPos);
        const float length = Vector2(way.x, way.y).length();
        if (length > GameManager::Instance->line_Interval) Draw(length);
    }
    // The press ends even if nothing was drawn. A stroke that ran out of ink has been built
    // already and is not built twice.
    if (Input::ButtonUp() && std::exchange(ispress, false) && isdraw && !isEndDrawLine) {
        // Must come before NextLine, since Build takes the last line in the list and NextLine adds
        // an empty one behind it.
        Build();
        lineController->NextLine();
    }
}

static Ray UnderFinger() { return CameraController::Instance->camera()->ScreenPointToRay(Input::pointerPosition()); }
// The ray meets L14 alone, so an item on L16 in front of the surface does not take the point.
static RaycastHit Surface() { return Physics::Raycast(UnderFinger(), Infinity, LayerMask({"L14"})); }

void DrawLineManager::Press() {
    ispress = true;
    isdraw = false;
    lastPos = Input::pointerPosition();
    Haptics::PlayPreset(HapticPreset::Warning);
    if (auto hit = Surface()) fristHit = hit.point;
    Scratch();
}

void DrawLineManager::Draw(float way) {
    // Runs for each step, even one that misses the drawing surface.
    OnStartDraw();
    Scratch();
    isdraw = true;
    olength = 0;
    if (auto hit = Surface()) {
        // The point of the press is added only with the first step, so a mere tap leaves no point.
        if (lineController->GetVec().empty()) lineController->AddPoint(fristHit);
        olength = lineLength;
        // A step of 2.7 intervals costs 2. Update lets through only steps longer than one
        // interval, so the cost is at least 1. Way off the surface is free.
        lineLength += int(way / GameManager::Instance->line_Interval);
        UIManager::Instance->ChangeInkFillAmount(1 - float(lineLength) / float(inkNum));
        lineController->AddPoint(hit.point);
    }
    // Tested apart from the surface, so an item is coloured even where no point is added.
    if (auto touched = Physics::Raycast(UnderFinger(), Infinity, LayerMask({"L16"})))
        if (auto item = touched.object->GetComponent<BaseItem>()) item->SetNodeColor(Color::green);
    // Update stops drawing once the ink is spent, so this is reached only in the step that spent
    // the last of it. That step has added a point, so there are two at least and the difference of
    // lengths is not zero.
    if (lineLength >= inkNum) {
        const auto points = lineController->GetVec();
        const auto last = points.back(), before = points[points.count() - 2];
        lineController->MoveLastPoint(last + (last - before) / float(lineLength - olength) * float(lineLength - inkNum));
        EndDrawLine();
    }
    lastPos = Input::pointerPosition();
}

// Each call puts the silence off to 0.2 seconds from now, but the sound is started only if it
// isn't playing.
void DrawLineManager::Scratch() {
    constexpr float HeardFor = 0.2f;
    SoundTime = Time::gameTime() + HeardFor;
    if (!std::exchange(isPlayingSound, true)) PlayAudio(Sound::draw, true);
}

Vector3 DrawLineManager::ScreenPointToUIPoint(Ref<RectTransform> rect, Vector2 screenPoint) const {
    Vector3 world;
    UiGeometry::ScreenToWorldPoint(rect, screenPoint, UIManager::Instance->UICamera, world);
    return world;
}

void DrawLineManager::Build() {
    auto game = GameManager::Instance;
    game->DrawCar(lineControllers.count() - 1, lineControllers.Last(), {game.get(), &GameManager::ShowStartButton});
}

// Builds the last line once. GameStart calls it too, when that line is often the empty one after
// the final stroke, and CreateBall then does nothing.
void DrawLineManager::EndDrawLine() {
    if (!std::exchange(isEndDrawLine, true)) Build();
}

void DrawLineManager::SetLineRenderer(Ref<LineController> line) {
    lineController = line;
    lineControllers.Add(line);
}

void DrawLineManager::ClearAllLine() {
    for (auto& line : lineControllers) line->ClearLine();
    StopAudio(Sound::buble);
}

// Lines are only added to the list, so an index given to a timer still fits when it fires. The
// sound stopped here is the one CreateBall started.
void DrawLineManager::ClearLine(int index) {
    lineControllers[index]->ClearLine();
    StopAudio(Sound::buble);
}

}

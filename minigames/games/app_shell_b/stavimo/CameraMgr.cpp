#include "minigames/games/app_shell_b/stavimo/CameraMgr.h"
#include "engine/data/text.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "minigames/games/app_shell_b/stavimo/LevelMgr.h"
#include "minigames/games/app_shell_b/stavimo/PlayerMgr.h"

DESCRIBE(StavimoEnter::CameraMgr, tessaly::Manager) {}
DESCRIBE(StavimoEnter::CameraAdapt, engine::Component) { FIELDS(ipadScale, iphoneXScale, baseScale) }

namespace StavimoEnter {

static Vector3 PlayerPosition() { return PlayerMgr::Instance()->Player->transform->position(); }

void CameraMgr::m_Start() {
    view = View::Start;
    camera = PlayerMgr::Instance()->cameraGO->transform;
    camera->SetPlace({0.2f, 18.06f, -11.36f}, Quaternion::Euler(56.007f, 1, 0));
    const auto angle = LevelMgr::Instance()->Part("CameraFOV")->child(0)->name();  // the level's designer says it by a name
    if (const auto degrees = ToNumber(angle)) camera->GetComponent<Camera>()->fieldOfView = float(*degrees);
    else LogError("no field of view: " + angle);
}
void CameraMgr::StartMove() {
    view = View::Grid;
    fromPlayer = camera->position() - PlayerPosition();
}

void CameraMgr::m_LateUpdate() {
    if (!camera || !PlayerMgr::Instance()->Player) return;
    const Vector3 at = camera->position(), goal = PlayerPosition() + fromPlayer;
    if (view == View::Grid) camera->position({at.x, at.y, goal.z});
    if (view == View::Run) camera->position(goal);
}

void CameraMgr::CameraMove() {
    view = View::Swing;
    Tweens::MoveTo(camera, PlayerMgr::Instance()->Player->transform->Find("CameraPos")->position(), 0.5f);
    Tweens::RotateTo(camera, Vector3(36.4f, -65, 0), 0.5f).OnComplete({this, &CameraMgr::ResetVec});
}
void CameraMgr::CameraAnim() {
    view = View::Swing;
    camera->GetComponent<Animator>()->SetBool("Move", true);
}
void CameraMgr::ResetVec() {
    view = View::Run;
    fromPlayer = camera->position() - PlayerPosition();
    const auto text = PlayerMgr::Instance()->textMesh->transform;
    Tweens::LookAtTo(text, 2 * text->position() - camera->position(), 0.2f);
}

void CameraAdapt::Awake() {
    const float shape = float(Screen::width) / float(Screen::height);
    const auto camera = GetComponent<Camera>();
    if (shape > 0.7f) camera->fieldOfView -= ipadScale;
    else if (shape > 0.5f) {
        LogInfo("base");
        camera->fieldOfView += baseScale;
    } else {
        LogInfo("Iphone");
        camera->fieldOfView += iphoneXScale;
    }
}

}

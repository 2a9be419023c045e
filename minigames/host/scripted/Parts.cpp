#include "minigames/host/scripted/Parts.h"
#include "engine/core/clock.h"
#include "engine/draw/screen.h"

DESCRIBE(tq::Paltrove::ItemContain, engine::Component) { FIELDS(item_obj, soundclipArr) METHODS(StopAgent) }
DESCRIBE(tq::Quorlind::GetTowerLevelImageHelper, engine::Component) { FIELDS(LvImageList) }
DESCRIBE(tq::Quorlind::GetColorHelper, engine::Component) { FIELDS(colorList) }
DESCRIBE(tq::Dunvesta::Soldier, engine::Component) {}
DESCRIBE(tq::Dunvesta::Route, engine::Component) { FIELDS(shader, tex, flowSpeed, alpha, lengthScale, color) STATE(mat) METHODS(SetCamp) }
DESCRIBE(DunvestaCarcmn, engine::Component) {}
DESCRIBE(Panel, engine::Component) { FIELDS(Vic, Fal) METHODS(Victory, Failed) }
DESCRIBE(SlowmoToggler, engine::Component) { METHODS(Slowmo) }
DESCRIBE(DeadCollider, engine::Component) {}
DESCRIBE(LoadExamples, engine::Component) { METHODS(LoadExample) }
DESCRIBE(Ball, engine::Component) {}

using namespace engine;

void tq::Dunvesta::Route::Awake() {
    if (auto renderer = GetComponent<MeshRenderer>()) mat = renderer->material();
    if (!mat) mat = New<Material>();
    mat->shader(shader);
    mat->SetTexture("_MainTex", tex);
    mat->SetFloat("_FlowSpeed", flowSpeed);
}
void tq::Dunvesta::Route::Update() {
    lengthScale = transform->localScale().z;
    mat->SetFloat("_LengthScale", lengthScale);
}

void DunvestaCarcmn::Awake() {
    auto camera = GetComponent<Camera>();
    camera->orthographicSize = camera->orthographicSize * 720 / 1280 * float(Screen::height) / float(Screen::width);
}
void SlowmoToggler::Slowmo(bool slowmo) { Time::timeScale(slowmo ? 0.25f : 1); }
void DeadCollider::Update() {
    transform->localPosition({});
    transform->rotation({});
}
void LoadExamples::LoadExample(std::string level) { LoadScene(level); }

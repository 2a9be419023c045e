#include "minigames/host/luagames/dunvesta/Dunvesta.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "engine/draw/screen.h"

using namespace engine;

DESCRIBE(tq::Dunvesta::Soldier, Component) {}
DESCRIBE(tq::Dunvesta::Route, Component) {
    FIELDS(shader, tex, flowSpeed, alpha, lengthScale, color)
    STATE(mat)
    METHODS(SetCamp)
}
DESCRIBE(DunvestaCarcmn, Component) {}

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

/*
 * Holds a loading bar, screenshots, a frame counter and a window holder, which work apart from one
 * another. The bar trails the load of the scene and lets the scene switch once it is full.
 * Screenshots go to files under the app's persistent path, by key or from a given camera. The
 * window holder makes a window the first time it is asked for and keeps it for later.
 */
#include "minigames/games/races_and_runners/zelvorin/ui/DeveloperScreens.h"
#include "engine/data/builtin.h"
#include "engine/device/app.h"
#include "engine/draw/camera.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/zelvorin/base/SoundSys.h"

DESCRIBE(ZelvorinEnter::Loading, engine::Component) { FIELDS(loadingSlider, loadingText, loadingSpeed) }
DESCRIBE(ZelvorinEnter::Screenshot, engine::Component) {
    STATE(mPath1, index)
    METHODS(CaptureByEngine, CaptureCamera)
}
DESCRIBE(ZelvorinEnter::ShowFpsOnGUI, engine::GuiComponent) { FIELDS(f_UpdateInterval, displayFPSInfo) }
DESCRIBE(ZelvorinEnter::UIWindowMount, ZelvorinEnter::AbstractUIWindow) { METHODS(ChangeWindows) }

namespace ZelvorinEnter {

void Loading::Start() {
    operation = LoadSceneAsync("Game");
    operation->allowSwitch = false;
    SDKControl::DoStatistics("001_进入加载界面", "进入加载界面");
}
void Loading::Update() {
    if (!operation) return;
    // From 0.9 up the load counts as done, so the bar can fill while the switch is still held
    // back.
    const float target = operation->progress >= 0.9f ? 1 : operation->progress;
    float fill = Lerp(loadingSlider->fillAmount(), target, Time::frameTime() * loadingSpeed);
    // Lerp covers a share of the gap each frame and would creep towards the target; the snap takes
    // 0.995 to 1, which the check below waits for.
    if (std::abs(fill - target) < 0.01f) fill = target;
    loadingSlider->fillAmount(fill);
    loadingText->text(Format("{}%", int(fill * 100)));
    if (fill < 1) return;
    operation->allowSwitch = true;
    // With the handle gone, later updates return at once.
    operation.reset();
}

void Screenshot::Update() {
    if (!Input::KeyDown(Key::Q)) return;
    LogInfo("CaptureScreenshot");
    // Built before the capture, which raises index for the next file.
    mPath1 = Format("{}/ScreenShot/ScreenShot{}.png", App::persistentPath(), index);
    CaptureByEngine(mPath1);
}
void Screenshot::CaptureByEngine(const std::string& mFileName) {
    CaptureScreenshot(mFileName);
    ++index;
}
Ref<Texture> Screenshot::CaptureCamera(Ref<Camera> camera, const Rect& rect) {
    const int width = std::clamp(int(rect.width), 1, 4096), height = std::clamp(int(rect.height), 1, 4096);
    auto target = RenderTexture::GetTemporary(width, height);
    const auto before = std::exchange(camera->targetTexture, target);
    camera->Render();
    // ReadPixels takes its pixels from the active render texture, so this has to come before it.
    RenderTexture::active = target;
    auto picture = Texture::Create(width, height);
    picture->ReadPixels(rect);
    RenderTexture::active = nullptr;
    // Given back before the release, or the camera would go on drawing into a texture that has
    // returned to the pool.
    camera->targetTexture = before;
    RenderTexture::ReleaseTemporary(target);
    // A fixed name: the next capture replaces this file.
    const std::string path = App::persistentPath() + "/Screenshot.png";
    picture->SavePng(path);
    LogInfo(Fill("截屏了一张照片: {0}", path));
    return picture;
}

void ShowFpsOnGUI::Update() {
    if (!displayFPSInfo || Time::framesToPicture()) return;
    ++i_Frames;
    const double now = Time::realTime();
    if (now <= f_LastInterval + f_UpdateInterval) return;
    // Divides by the time that really passed, not by the interval: 18 frames in 0.6 s give 30.
    f_Fps = float(i_Frames / (now - f_LastInterval));
    i_Frames = 0;
    f_LastInterval = now;
}
void ShowFpsOnGUI::OnGUI() {
    if (displayFPSInfo) Gui::Label({10, 10, 500, 500}, Fill("FPS:{0:F2}", f_Fps), {.fontSize = 25, .textColor = Color::white});
}

Ref<SceneObject> UIWindowMount::GetPrefable(const std::string& path) { return LoadBuiltIn<SceneObject>("prefab/UI/" + path); }

void UIWindowMount::Mount(UIWindowID s, Ref<AbstractUIWindow> w) {
    // The first window keeps its number; a second one is logged and left where it was.
    if (!mWindows.emplace(s, w).second) return LogError(Format("{}is mount", EnumName(s)));
    w->transform->SetParent(transform);
    w->transform->localPosition(Vector3::zero);
    w->transform->localRotation({});
    w->transform->localScale(Vector3::one);
}
void UIWindowMount::Create(UIWindowID s, const std::string& path) {
    const auto prefab = GetPrefable(path);
    if (!prefab) return LogError("there is no window " + path);
    auto window = Instantiate(prefab, transform);
    // Stays hidden until ChangeWindows shows it.
    window->SetActive(false);
    Mount(s, window->GetComponent<AbstractUIWindow>());
}
// An id with neither a window nor a path, or whose prefab is missing, shows nothing, yet the
// mounted windows are still hidden.
void UIWindowMount::ChangeWindows(UIWindowID id) {
    if (!mWindows.contains(id) && mWindowsPath.contains(id)) Create(id, mWindowsPath[id]);
    for (auto& [number, window] : mWindows) number == id ? window->Show() : window->Hide();
}

}

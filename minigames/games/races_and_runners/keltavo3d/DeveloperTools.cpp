#include "minigames/games/races_and_runners/keltavo3d/DeveloperTools.h"
#include "engine/data/builtin.h"
#include "engine/data/codec.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/draw/camera.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(Keltavo3D::LevelController, Component) {
    FIELDS(CurrentLevel, CurrentLevelNum, TotleLevelNum)
    VIEWS(Instance)
    METHODS(NextLevel, LastLevel, RestartLevel, ChangeLevel, JumpTargetLevel, GetCurrentLevelObj)
}
DESCRIBE(Keltavo3D::ScreenShot, Component) {}
DESCRIBE(Keltavo3D::TestCamera, Component) {}

namespace Keltavo3D {

static Ref<SceneObject> MakeLevel(int number, Ref<Transform> parent, bool keepWorld) {
    const std::string path = Format("Levels/Level {}", number);
    if (const auto level = LoadBuiltIn<Template>(path)) return Instantiate(level, parent, keepWorld);
    LogError("no such asset: " + path);
    return {};
}

void LevelController::Update() {
    if (Input::KeyDown(Key::E)) NextLevel();
    if (Input::KeyDown(Key::Q)) LastLevel();
}
void LevelController::Turn(int by) {
    CurrentLevelNum += by;
    const int number = TotleLevelNum ? CurrentLevelNum % TotleLevelNum : CurrentLevelNum;
    ChangeLevel(number ? number : TotleLevelNum);
}
void LevelController::ChangeLevel(int levelnum) {
    if (CurrentLevel) Destroy(CurrentLevel);
    CurrentLevel = MakeLevel(levelnum, transform, false);
}
void LevelController::JumpTargetLevel(int levelNum, Ref<Transform> parent) { MakeLevel(levelNum, parent, true); }
std::string LevelController::GetCurrentLevelObj() const {
    if (!CurrentLevel) return "";
    const std::string name = Replace(Replace(Replace(CurrentLevel->name(), "_0", " "), "_", " "), "(Clone)", "");
    LogInfo(name);
    return name;
}

void ScreenShot::Update() {
    if (!Input::KeyDown(Key::P)) return;
    namespace fs = std::filesystem;
    const std::string size = Format("{}x{}", Screen::width, Screen::height);
    const std::string folder = Format("{}/{}_Screenshot/{}", App::persistentPath(), App::productName(), size);
    const std::string file = Format("{}_{}.png", size, Guid());
    std::error_code failure;  // the picture's own error tells of it
    fs::create_directories(folder, failure);
    const auto count = std::distance(fs::directory_iterator(folder, failure), fs::directory_iterator());
    CaptureScreenshot(folder + "/" + file);
    LogInfo(Format("***截图成功:{} |***存放路径{} |***该尺寸数量{}", file, folder, count + 1));
}

void TestCamera::Start() {
    if (const auto camera = Camera::main()) camera_ = camera->transform;
}
void TestCamera::LateUpdate() {
    if (camera_) camera_->SetPlace(transform->position(), transform->rotation());
}

}

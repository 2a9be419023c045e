/*
 * Plays a skill's timeline from a separate scene into a texture that lies over the battle.
 * TryLoadSkill ends what ran before, stores the callback and asks the BattleOutsideScene instance;
 * LoadComplite takes the answer, points the scene's camera at the texture and hands the timeline
 * asset to the callback. BegainPlay then starts the Fade routine, which runs the director, fades
 * the picture at the end and calls StopPlay. The texture outlives single skills and is given back
 * in Clear.
 */
#include "framework/battle/stage/BattleOutsideSkillManager.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "engine/ui/graphic.h"
#include "framework/battle/hud/Banners.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/LightController.h"
#include "framework/ui/text/SpritePools.h"

using namespace engine;

DESCRIBE(Dravo::Battle::BattleOutsideScene, Component) {
    FIELDS(m_camera, loadStartTime, targetObject, resPath)
    STATICS(instance)
    METHODS(LoadSkill, SetInfo)
}
DESCRIBE(Dravo::Battle::BattleOutsideSkillManager::PlayState) { VALUES(loading, playing, exiting, unloaded) }
DESCRIBE(Dravo::Battle::BattleOutsideSkillManager::PixelFormat) {
    VALUES(None, RGBA8, RGBA16F)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Battle::BattleOutsideSkillManager, Dravo::Battle::BattleComponent) {
    FIELDS(image, director, alphaSmooth, _canvasGroup, RTFormat, graphicsFormat, stencilFormat, pretemp, skillEditorCaster, backgrounds,
           skillNamePrefabs)
    STATE(state)  // the scripts' StopPlay must set it
    STATICS(skillInfoCache)
    METHODS(LoadComplite, BegainPlay, IsPlaying, SetSkillInfoData, StopPlay, ShowSkillInfo, RemoveSkillInfoData)
    OVERLOAD(TryLoadSkill, void(const std::string&, const Self::ResLoadedCallback&))
    OVERLOAD(TryLoadSkill, void(const Ref<SceneObject>&, const Self::ResLoadedCallback&))
}

namespace Dravo::Battle {

Ref<BattleOutsideScene> BattleOutsideScene::instance;
std::map<uint32_t, std::shared_ptr<SkillNameInfo>> BattleOutsideSkillManager::skillInfoCache;
static const BeginsAnew infos(BattleOutsideSkillManager::skillInfoCache);

void BattleOutsideScene::Awake() {
    REPLACEABLE(Awake);
    // TryLoadSkill reaches the scene through instance, so a scene has to be awake before the first
    // skill is loaded. A later scene takes the place of an earlier one.
    instance = this;
}

void BattleOutsideScene::LoadSkill(const std::string& res, const LoadedCallback& callback) { REPLACEABLE(LoadSkill, res, callback); }
void BattleOutsideScene::SetInfo(const Ref<SceneObject>& obj, const LoadedCallback& callback) { REPLACEABLE(SetInfo, obj, callback); }
void BattleOutsideSkillManager::StopPlay() { REPLACEABLE(StopPlay); }
void BattleOutsideSkillManager::RemoveSkillInfoData(uint32_t casterID) { REPLACEABLE(RemoveSkillInfoData, casterID); }
void BattleOutsideSkillManager::ShowSkillInfo(uint32_t casterID, const std::string& objectName) {
    REPLACEABLE(ShowSkillInfo, casterID, objectName);
}

// The last skill's fade would stop the next one.
void BattleOutsideSkillManager::EndFade() {
    StopAllRoutines();
    if (_canvasGroup) _canvasGroup->alpha = 0;
}

void BattleOutsideSkillManager::Clear() {
    REPLACEABLE(Clear);
    EndFade();
    StopPlay();
    if (image) image->texture({});
    if (camera_) camera_->enabled(false);  // others get the picture that it draws
    // The exchange leaves none behind, so the next MakeTexture gets a new one at the screen's size
    // of that time. The image has let go of the picture above.
    if (_sceneTexture) RenderTexture::ReleaseTemporary(std::exchange(_sceneTexture, nullptr));
    skillInfoCache.clear();
}

// Needs image, which both forms of TryLoadSkill check first. One texture serves skill after skill,
// so a change of the screen's size takes effect only after Clear.
bool BattleOutsideSkillManager::MakeTexture() {
    if (_sceneTexture) return false;
    _sceneTexture = RenderTexture::GetTemporary(Screen::deviceWidth(), Screen::deviceHeight(), 24);
    image->texture(_sceneTexture);
    return true;
}

// Both set the state before they ask the scene, which may answer, and so begin the play, at once.
void BattleOutsideSkillManager::TryLoadSkill(const std::string& path, const ResLoadedCallback& func) {
    REPLACEABLE(TryLoadSkill, path, func);
    if (!image) return;
    if (MakeTexture()) LogOrdinaryError(Format("Screen >>>> {}/{}", Screen::width, Screen::height));
    EndFade();
    StopPlay();
    // LoadComplite reads the callback, so it too has to be stored before the scene is asked.
    callback = func;
    state = PlayState::loading;
    BattleOutsideScene::instance->LoadSkill(path, {this, &BattleOutsideSkillManager::LoadComplite});
}

void BattleOutsideSkillManager::TryLoadSkill(const Ref<SceneObject>& obj, const ResLoadedCallback& func) {
    REPLACEABLE(TryLoadSkill, obj, func);
    if (!image) return;
    MakeTexture();
    EndFade();
    // The state starts as loading, so the first call stops as well; only after something has set
    // unloaded is the stop left out.
    if (state != PlayState::unloaded) StopPlay();
    callback = func;
    state = PlayState::loading;
    BattleOutsideScene::instance->SetInfo(obj, {this, &BattleOutsideSkillManager::LoadComplite});
    if (hub && hub->player && hub->player->lightController) hub->player->lightController->SwitchLight(0);
}

void BattleOutsideSkillManager::LoadComplite(Ref<TimelineDirector> dir, Ref<Camera> cam) {
    REPLACEABLE(LoadComplite, dir, cam);
    if (!dir || !cam) return LogError(Format("[Outside Skill] Load faild!!!! camer=[{}]，dir=[{}]", bool(cam), bool(dir)));
    camera_ = cam;
    cam->targetTexture = _sceneTexture;
    cam->enabled(bool(_sceneTexture));  // without one it would cover the screen
    director = dir;
    // Nothing here starts the play; that takes a call of BegainPlay, which the callback may make
    // itself.
    if (callback) return callback(dir->asset());
    LogError("回调参数缺失。");
    StopPlay();
}

void BattleOutsideSkillManager::BegainPlay() {
    REPLACEABLE(BegainPlay);
    if (!director) {
        LogError("没有文件，停止播放");
        return StopPlay();
    }
    director->wrapMode = TimelineDirector::WrapMode::Hold;
    state = PlayState::playing;
    // A second call during a play would otherwise leave two Fade routines working on the same
    // alpha and director.
    StopAllRoutines();
    targetColor.a = 1;
    StartRoutine(Fade());
}

// A stopped director is back at 0; a paused one is waited for.
static double SecondsLeft(const Ref<TimelineDirector>& director) {
    return director && (director->IsPlaying() || director->time() > 0) ? director->duration() - director->time() : 0;
}

// Waits in two stretches, both measured by the director's own time. For a timeline of 3 seconds
// the picture stays full until 2.9; then the state is exiting and alpha is the rest divided by
// 0.1, so 0.05 seconds left give 0.5. CloseEnough ends the loop without needing the time to hit
// the duration exactly.
Routine BattleOutsideSkillManager::Fade() {
    REPLACEABLE_ROUTINE(Fade);
    constexpr double FadeSeconds = 0.1, CloseEnough = 0.001;
    co_await NextFrame();
    // A frame has passed, so the director is tested anew. With none, SecondsLeft is 0 and both
    // loops fall through to StopPlay.
    if (director) {
        director->enabled(true);
        director->Play();
    }
    if (_canvasGroup) _canvasGroup->alpha = 1;
    while (SecondsLeft(director) > FadeSeconds) co_await NextFrame();
    state = PlayState::exiting;
    while (SecondsLeft(director) > CloseEnough) {
        if (_canvasGroup) _canvasGroup->alpha = Clamp01(float(SecondsLeft(director) / FadeSeconds));
        co_await NextFrame();
    }
    if (_canvasGroup) _canvasGroup->alpha = 0;
    StopPlay();
}

bool BattleOutsideSkillManager::IsPlaying() {
    REPLACEABLE(IsPlaying);
    if (!director) LogError("找不到Director，跳过动画");
    // Whatever isn't unloaded counts, so loading and exiting also give true once there is a
    // director.
    return director && state != PlayState::unloaded;
}

void BattleOutsideSkillManager::SetSkillInfoData(uint32_t casterID, const std::string& name, const List<Color>& keyColor,
                                                 const std::string& imageName) {
    REPLACEABLE_STATIC(SetSkillInfoData, casterID, name, keyColor, imageName);
    // The first entry for a caster stays: a later call with another name or other colours changes
    // nothing until the entry is gone.
    if (skillInfoCache.contains(casterID)) return;
    auto info = std::make_shared<SkillNameInfo>();
    info->casterID = casterID;
    info->name = name;
    if (!imageName.empty()) info->imageStr = imageName;
    info->SetColor(keyColor);
    skillInfoCache[casterID] = info;
}

}

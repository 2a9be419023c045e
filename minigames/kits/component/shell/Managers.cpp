#include "minigames/kits/component/shell/Managers.h"
#include "engine/data/text.h"
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "minigames/host/components/Music.h"
#include "minigames/kits/component/FpsMgr.h"
#include "minigames/kits/component/TrelmPoolMgr.h"
#include "minigames/kits/component/shell/ProgressMgr.h"

DESCRIBE(trelm::SfxMgr, trelm::TrelmMonoSingleton) {
    FIELDS(prefab, dict)
    METHODS(PlaySfx, PlaySfxForAWhile, BackSfx)
}
DESCRIBE(trelm::VfxMgr, trelm::TrelmMonoSingleton) {
    using namespace engine;
    METHOD(PlayVfxForAWhile, [](Ref<Self> self, const std::string& vfxName, float duration, Vector3 pos, Value qua, Value scaler) {
        auto* turn = qua.If<Quaternion>();
        auto* scale = scaler.If<Vector3>();
        return self->PlayVfxForAWhile(vfxName, duration, pos, turn ? *turn : Quaternion(), scale ? std::optional(*scale) : std::nullopt);
    })
}
DESCRIBE(trelm::VibrationMgr, trelm::TrelmMonoSingleton) {
    FIELDS(log, minFps, isOn)
    METHODS(PlayEmphasis, PlayConstant, PlayPreset)
}
DESCRIBE(trelm::FingerMgr, trelm::TrelmMonoSingleton) { STATE(onDrag, onPointerDown, onPointerUp, ped) }
DESCRIBE(trelm::CameraMgr, trelm::TrelmMonoSingleton) {
    FIELDS(mainCam, uiCam)
    STATE(initPos, targetPos)
}
DESCRIBE(trelm::InputMgr, trelm::TrelmMonoSingleton) {
    FIELDS(cam)
    METHODS(ClickScreen, OnBgPointerClick)
}
DESCRIBE(trelm::UIMgr, trelm::TrelmMonoSingleton) {
    FIELDS(worldCanvas, worldCanvasOverlay, screenCanvas, overlayCanvas, worldCanvasUI3DParent, screenCanvasParent)
}
DESCRIBE(trelm::TrelmLoadMgr, trelm::TrelmMonoSingleton) {
    STATE(loadFunc)
    METHODS(Create, LoadAsset, LoadPrefab, LoadTexture2D, LoadText, TestLoader)
}
DESCRIBE(trelm::TrelmGamePath, engine::DataAsset) {
    FIELDS(gameName, gamePath, artPath, dataPath, luaPath, matPath, otherPath, prefabPath, scriptPath, shaderPath)
    FIELDS(PoolReferSo, savePath, FolderPath, AssetBundlePrefix, ShadowHidden, ShadowUI)
}
DESCRIBE(trelm::TrelmLevel, trelm::TrelmMono) { FIELDS(levelPrefix, levelIndex) }
DESCRIBE(trelm::CSceneObjectPingPong, trelm::TrelmMono) {
    FIELDS(time, ScaleOnOff, ScaleStartTime, XScaleOnOff, YScaleOnOff, ZScaleOnOff, PositionOnOff, PositionStartTime, startPos, endPos)
}
DESCRIBE(trelm::CSceneObjectRotate, trelm::TrelmMono) { FIELDS(m_fXRotateSpeed, m_fYRotateSpeed, m_fZRotateSpeed) }

namespace trelm {

// ---- sounds and effects ----------------------------------------------------------------------------------------------------------

static Routine ReturnAfter(Ref<TrelmPoolMgr> pools, Ref<SceneObject> pooled, int loan, float seconds) {
    co_await Seconds(seconds);
    if (pools && pools->LoanOf(pooled) == loan) pools->releaseObject(pooled);
}
void ReturnLater(TrelmMono& owner, Ref<SceneObject> pooled, float seconds) {
    const auto pools = owner.GetMgr<TrelmPoolMgr>();
    owner.StartRoutine(ReturnAfter(pools, pooled, pools->LoanOf(pooled), seconds));
}

void SfxMgr::Start() {
    isInited = !prefab && !copy().soundsNeedPrefab;
    if (!prefab) return;
    WhenGameInited([this] {
        copy().WarmPool(copy().soundPool, prefab, copy().soundPoolSize);
        isInited = true;
    });
}

Ref<AudioSource> SfxMgr::TakeSource() {
    auto pooled = copy().PoolObject(copy().soundPool, {}, {}, transform);
    return pooled ? pooled->GetComponent<AudioSource>() : nullptr;
}

Ref<AudioSource> SfxMgr::Play(const Clips& clips, const std::string& soundName, bool loop) {
    if (soundName.empty() || !isInited) return {};
    const auto clip = clips.find(soundName);
    if (clip == clips.end()) {
        LogError("Sound not found: " + soundName);
        return nullptr;
    }
    const auto source = TakeSource();
    if (!source) return {};
    source->clip(clip->second);
    source->loop = loop;
    source->pitch = 1;  // not that of its last use
    source->Play();
    source->name("as:" + soundName);
    return source;
}

Ref<AudioSource> SfxMgr::PlaySfxForAWhile(const std::string& soundName, float duration, float pitch) {
    if (Time::gameTime() - lastTime < copy().soundGap) return {};
    const auto source = Play(dict, soundName, false);
    if (!source) return {};
    source->pitch = pitch;
    lastTime = Time::gameTime();
    ReturnLater(*this, source->object, duration);
    return source;
}

// What is released stays active, so a loop would go on.
void SfxMgr::BackSfx(Ref<AudioSource> audio) {
    if (!audio) return;
    audio->Stop();
    copy().ReturnObject(audio->object);
}

Ref<SceneObject> VfxMgr::Play(const std::string& vfxName, float duration, Vector3 pos, Quaternion qua, Ref<Transform> parent) {
    const auto effect = copy().PoolObject(vfxName, pos, qua, parent);
    if (!effect) return {};
    if (auto particles = effect->GetComponent<ParticleSystem>()) {
        particles->Stop();  // its last use may still show
        particles->Play();
    }
    ReturnLater(*this, effect, duration);
    return effect;
}

Ref<ParticleSystem> VfxMgr::PlayVfxForAWhile(const std::string& vfxName, float duration, Vector3 pos, Quaternion qua,
                                             std::optional<Vector3> scaler) {
    const auto effect = Play(vfxName, duration, pos, qua, transform);
    if (!effect) return {};
    const Vector3 own = ownScales_.try_emplace(effect.id(), effect->transform->localScale()).first->second;
    effect->transform->localScale(scaler.value_or(own));  // not that of its last use
    return effect->GetComponent<ParticleSystem>();
}

// ---- haptics ---------------------------------------------------------------------------------------------------------------------

using tq::MiniGameBase::MiniVibration;

bool VibrationMgr::Allowed() const {
    if (!isOn) return false;
    const auto meter = GetMgr<FpsMgr>();
    return !meter || float(meter->fps) >= minFps;
}

void VibrationMgr::PlayEmphasis(float strengh, float frequency) {
    if (Allowed()) MiniVibration::PlayEmphasis(strengh, frequency);
}

void VibrationMgr::PlayConstant(float strengh, float frequency, float duration) {
    if (Allowed()) MiniVibration::PlayConstant(duration, strengh, frequency);
}

void VibrationMgr::PlayPreset(HapticType presetType) {
    if (!Allowed() || Time::gameTime() - lastVibTime < copy().hapticGap) return;
    MiniVibration::PlayPreset(MiniVibration::PresetType(presetType));
    lastVibTime = Time::gameTime();
}

void PlayPreset(const TrelmMono& caller, HapticType presetType) {
    if (auto haptics = caller.GetMgr<VibrationMgr>()) haptics->PlayPreset(presetType);
}

// ---- input and canvases ----------------------------------------------------------------------------------------------------------

void FingerMgr::OnPointerDown(PointerEvent& event) {
    down_.push_back(ped = event.Shared());
    onPointerDown();
}

void FingerMgr::OnPointerUp(PointerEvent& event) {
    std::erase_if(down_, [&](auto& finger) { return finger->pointerId == event.pointerId; });
    if (down_.empty()) Lift();
    else ped = down_.back();
}

void FingerMgr::Lift() {
    onPointerUp();
    ped = nullptr;
    down_.clear();
}

void FingerMgr::OnDrag(PointerEvent& event) {
    if (ped && ped->pointerId != event.pointerId) return;
    onDrag({event.delta.x / float(Screen::width), event.delta.y / float(Screen::height)});
    ped = event.Shared();
}

void CameraMgr::Awake() {
    hub()->mainCam(mainCam);
    hub()->uiCam = uiCam;
    if (mainCam) initPos = targetPos = mainCam->transform->position();
}

void InputMgr::Start() {
    WhenGameInited([this] { cam = hub()->mainCam(); });
}

void InputMgr::Update() {
    if (!copy().pollsTaps || !hub()) return;
    if (!cam) cam = hub()->mainCam();
    if (Input::ButtonDown()) ClickScreen(Input::pointerPosition());
    else if (!Input::ButtonHeld() && Input::touchCount() > 0 && Input::GetTouch(0).phase == TouchPhase::Began)
        ClickScreen(Input::GetTouch(0).position);
}

void InputMgr::ClickScreen(Vector2) {
    if (auto progress = GetMgr<ProgressMgr>(); progress && progress->state() == "gamePre") progress->FireBeginRun();
}

void UIMgr::Start() {
    WhenGameInited([this] {
        for (auto& canvas : {worldCanvas, worldCanvasOverlay, screenCanvas, overlayCanvas})
            if (canvas) canvas->worldCamera(canvasCamera());
    });
}

// ---- loading and paths -----------------------------------------------------------------------------------------------------------

tq::MiniGameBase::LoadMgr TrelmLoadMgr::Under(Text referName) const {
    tq::MiniGameBase::LoadMgr loads;
    loads.Create([load = loadFunc, referName](std::string path, Handler handler) { load(path, referName, handler); });
    return loads;
}
void TrelmLoadMgr::LoadPrefab(Text path, Text referName, Callback<void(Ref<SceneObject>)> handler) {
    Under(referName).LoadPrefab(path, handler);
}

void TrelmLoadMgr::LoadTexture2D(Text path, Text referName, Callback<void(Ref<Texture>)> handler) {
    Under(referName).LoadTexture2D(path, handler);
}

void TrelmLoadMgr::LoadText(Text path, Text referName, Callback<void(std::optional<std::string>)> handler) {
    Under(referName).LoadText(path, handler);
}

void TrelmGamePath::OnLoad() {
    const Copy& copy = Copy::Of(*this);
    auto unlessSet = [&](std::string& field, const char* format) {
        if (field.empty()) field = Format(format, copy.project);
    };
    unlessSet(PoolReferSo, "Assets/DezoroRevo/{}/Data/PoolReferSo.asset");
    unlessSet(savePath, "{}_save");
    unlessSet(FolderPath, "Assets/DezoroRevo/{}");
    unlessSet(AssetBundlePrefix, "dezororevo/{}/");
    unlessSet(ShadowHidden, copy.hiddenShaders ? "Hidden/DezoroRevo/{}" : "DezoroRevo/{}");
    unlessSet(ShadowUI, "DezoroRevo/{}");
}

// ---- the swing -------------------------------------------------------------------------------------------------------------------

Routine CSceneObjectPingPong::SetLater(bool& flag, float seconds) {
    co_await Seconds(seconds);
    flag = true;
}

void CSceneObjectPingPong::Start() {
    startScale = transform->localScale();
    StartRoutine(SetLater(isScaleStart, ScaleStartTime));
    StartRoutine(SetLater(isPositionStart, PositionStartTime));
    if (time <= 0) LogError("请输入正确的渐变时间");
}

void CSceneObjectPingPong::ApplyScale(float phase) {
    transform->localScale(startScale * Vector3(XScaleOnOff ? phase : 1, YScaleOnOff ? phase : 1, ZScaleOnOff ? phase : 1));
}

void CSceneObjectPingPong::Update() {
    if (time <= 0) ScaleOnOff = PositionOnOff = false;
    auto phase = [&](float startTime) { return PingPong(Clock(startTime), time) / time; };
    if (ScaleOnOff && isScaleStart) ApplyScale(phase(ScaleStartTime));
    if (PositionOnOff && isPositionStart)
        transform->position(Vector3::Lerp(startPos->transform->position(), endPos->transform->position(), phase(PositionStartTime)));
}

}

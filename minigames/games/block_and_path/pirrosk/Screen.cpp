/*
 * Serves the scene around the grid: its look, the guide and the sounds. ResBehaviour makes the
 * node factory that levels are built with. The guide collects its steps from the finished grid, so
 * its Init must follow the loading; Next then moves it from element to element through the
 * GuideIndex in GameMgr. Each component calls WithInstance::Awake before its own set-up.
 */
#include "minigames/games/block_and_path/pirrosk/Screen.h"
#include "engine/animation/tween.h"
#include "engine/draw/screen.h"
#include "minigames/games/block_and_path/pirrosk/GameMgr.h"

DESCRIBE(Pirrosk::ResBehaviour, engine::Component) {
    FIELDS(nodeFactory, levelConfigs, camera, textures, bgs, color, bgm, material, spriteRenderer)
    STATICS(Instance)
    VIEWS(NF)
    METHODS(GetRandomTexture, GetColor, GetWorldPos)
}
DESCRIBE(Pirrosk::GuideBehaviour, engine::Component) {
    STATICS(Instance)
    METHODS(Next, PlayCliCKAnim)
}
DESCRIBE(Pirrosk::UIPanel, engine::Component) {
    FIELDS(mTxtLv)
    STATICS(Instance)
}
DESCRIBE(Pirrosk::SoundMgr, engine::Component) {
    FIELDS(gameSuccess, gameFail, gear, wrong, rotate, boardList, mOneShotSource)
    STATICS(Instance)
    METHODS(PlayGameSuccessEvent, PlayGameFailEvent, PlayGearSound, PlayRotateSound, PlayWrongSound, PlayRemoveBoardSound)
}

namespace Pirrosk {

// ---- the scene -------------------------------------------------------------------------------------------------------------------

void ResBehaviour::Awake() {
    WithInstance::Awake();
    // The scene has a factory of its own and takes just the templates from the asset, so the
    // asset's pools stay unused.
    nf = New<MapNodeFactory>();
    nf->prefabs = nodeFactory->prefabs;
    nf->Init(transform);
    // The same index picks the background below, so bgs needs an entry for each texture.
    _textureIndex = Random::Range(0, textures.count());
    material->color(GetColor());
    auto old = spriteRenderer->sprite;
    // Keeps the old rect and pixels per unit, so the new picture covers the same area.
    spriteRenderer->sprite = Sprite::Create(bgs[_textureIndex], old->rect, {0.5f, 0.5f}, old->pixelsPerUnit);
}

List<Vector3> ResBehaviour::GetWorldPos() const {
    const float w = float(Screen::width), h = float(Screen::height);
    List<Vector3> corners;
    for (Vector3 p : {Vector3(0, 0, 0), Vector3(w, 0, 0), Vector3(0, h, 0), Vector3(w, h, 0)}) corners.Add(camera->ScreenToWorldPoint(p));
    return corners;
}

// ---- the guide -------------------------------------------------------------------------------------------------------------------

void GuideBehaviour::Awake() {
    WithInstance::Awake();
    // Hidden until Init finds a guide to show.
    object->SetActive(false);
}

void GuideBehaviour::Init(const MapManager& map) {
    // The row must exist by now; EnterGame builds a level only when there is one.
    if (std::ranges::count(Const::GUIDE_LEVEL, LevelMgr::Instance()->levelItem->m_levelIndex) == 0) return;
    for (auto& row : map.grids)
        for (auto& node : row)
            if (auto e = As<ElementBase>(node); e && e->guideIndex != -1) nodeMap[e->guideIndex] = node;
    // A guide starts at step 0; without that step it stays hidden.
    if (!nodeMap.contains(0)) return;
    GameMgr::Instance()->GuideIndex = 0;
    object->SetActive(true);
    transform->position(nodeMap[0]->transform->position());
    PlayCliCKAnim();
}

void GuideBehaviour::PlayCliCKAnim() { Tweens::ScaleTo(transform, 1.2f, 0.5f).SetLoops(-1, LoopKind::Yoyo); }

void GuideBehaviour::Next() {
    if (!object->activeSelf()) return;
    auto next = nodeMap.find(++GameMgr::Instance()->GuideIndex);
    // The pulse repeats without end, so it must be stopped before the move. It may stop anywhere
    // between the two sizes, which is why the scale is set back to one.
    Tweens::KillTarget(transform);
    // A missing step ends the guide: with steps 0, 1 and 3 it closes after 1.
    if (next == nodeMap.end()) return object->SetActive(false);
    transform->localScale(Vector3::one);
    Tweens::MoveTo(transform, next->second->transform->position(), 0.5f).OnComplete({this, &GuideBehaviour::PlayCliCKAnim});
}

// ---- sounds ----------------------------------------------------------------------------------------------------------------------

void SoundMgr::Awake() {
    WithInstance::Awake();
    mOneShotSource->volume = PirroskEnter::SEVolume;
}

void SoundMgr::PlayJingle(Ref<AudioClip> clip, Callback<void()> callback) {
    mOneShotSource->PlayOnce(clip);
    // Without a clip the delay is 0, and the callback still gets its call.
    KitExtension::StartDelayCall(Ref(this), clip ? clip->length() : 0, [=] {
        LogInfo("the jingle has ended");
        callback();
    });
}

void SoundMgr::PlayWrongSound() {
    // A wrong tap sends the climb of the removal sounds back to its start.
    _index = 0;
    mOneShotSource->PlayOnce(wrong);
}

void SoundMgr::PlayRemoveBoardSound() {
    constexpr float breath = 2;  // a longer pause ends the climb
    mOneShotSource->PlayOnce(boardList[_index]);
    const float now = float(Time::gameTime());
    // Sets the index for the next removal, as this one's sound has already been chosen. Removals
    // less than 2 seconds apart move up one sound at a time and then stay on the last.
    if (now - _lastTime >= breath) _index = 0;
    else if (_index < boardList.count() - 1) ++_index;
    _lastTime = now;
}

}

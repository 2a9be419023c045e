#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/block_and_path/pirrosk/Grid.h"
#include "minigames/games/block_and_path/pirrosk/PirroskEnter.h"
#include "minigames/kits/small/Instances.h"

namespace Pirrosk {

// What a level takes from its scene, and the theme that it wears: one of several, by chance.
class ResBehaviour : public kits::WithInstance<ResBehaviour> {
public:
    Ref<MapNodeFactory> nodeFactory;
    Ref<MapNodeFactory> nf;  // this level's copy of it
    Ref<LevelConfigs> levelConfigs;
    Ref<Camera> camera;
    Ref<AudioSource> bgm;
    List<Ref<Texture>> textures, bgs;  // faces of the boards, backgrounds; one for each theme, as the colours
    List<Color> color;
    Ref<Material> material;              // takes the theme's colour
    Ref<SpriteRenderer> spriteRenderer;  // the background

    void Awake() override;
    void Start() override { bgm->volume = PirroskEnter::bgmVolume; }
    Ref<MapNodeFactory> NF() const { return nf; }
    Ref<Texture> GetRandomTexture() const { return textures[_textureIndex]; }
    Color GetColor() const { return color[_textureIndex]; }
    List<Vector3> GetWorldPos() const;  // the corners of the screen

private:
    int _textureIndex = 0;
};

// The hand that shows which element to tap. While it guides, no other one answers.
class GuideBehaviour : public kits::WithInstance<GuideBehaviour> {
public:
    std::map<int, Ref<MapNode>> nodeMap;  // by step

    void Awake() override;
    void Init(const MapManager& map);
    void Next();
    void PlayCliCKAnim();
};

class UIPanel : public kits::WithInstance<UIPanel> {
public:
    Ref<Text> mTxtLv;

    void Start() override { mTxtLv->text(std::to_string(LevelMgr::Instance()->levelId)); }
};

// Removals that follow each other quickly climb through boardList.
class SoundMgr : public kits::WithInstance<SoundMgr> {
public:
    Ref<AudioClip> gameSuccess, gameFail, gear, wrong, rotate;
    List<Ref<AudioClip>> boardList;
    Ref<AudioSource> mOneShotSource;

    void Awake() override;
    void PlayGameSuccessEvent(Callback<void()> callback) { PlayJingle(gameSuccess, callback); }  // called at the jingle's end
    void PlayGameFailEvent(Callback<void()> callback) { PlayJingle(gameFail, callback); }
    void PlayGearSound() { mOneShotSource->PlayOnce(gear); }
    void PlayRotateSound() { mOneShotSource->PlayOnce(rotate); }
    void PlayWrongSound();
    void PlayRemoveBoardSound();

private:
    void PlayJingle(Ref<AudioClip> clip, Callback<void()> callback);

    int _index = 0;
    float _lastTime = 0;  // of the last removal
};

}

#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "engine/ui/graphic.h"
#include "minigames/games/line_drawing/splitmesh/SplitObject.h"

namespace SplitMesh {

// A level of the picture cutter: so many cuts, for so many pieces of equal area. It has no entry: whoever opens it calls
// InitGameData and CreateMesh::CreateSpriteMesh, and sets the two callbacks.
class SpiltManager : public Component {
public:
    static inline Ref<SpiltManager> instance;
    List<Ref<SplitObject>> splitList;  // the halves of the present stroke, in pairs
    List<Vector3> normalList;          // of all strokes
    Vector3 normal;                    // across the present one
    Ref<Transform> meshObjParent;      // holds the pieces
    List<Ref<Sprite>> levelSprte;      // the pictures
    int cutCount = 1, spriteCount = 2;
    bool isLineOk = false;
    Callback<void()> lossCallBack, winCallBack;
    Ref<Camera> uiCamera, mainCamera;
    Ref<Canvas> uiCanvas;
    Ref<Template> areaTextPrefab;
    Ref<SceneObject> winDlg, lossDlg, winBg, perfectBg, winEffect, guidDlg;
    Ref<SceneObject> condition;  // shows what the level asks
    Ref<Text> lossTips;
    float allArea = 0;
    Ref<Material> outline;           // of the pieces at the result
    List<Ref<AudioClip>> effctClip;  // cut, lose, measure, perfect, win
    Ref<AudioSource> effctAudio;
    Ref<Sprite> black, yellow;                   // markers of a missing piece and of a made one
    Ref<Transform> leftDaoCount, leftKuaiCount;  // a child for each cut that is left, and for each piece
    bool isMove = false;                         // these three are only kept
    float moveTime = 0;
    Ref<Transform> meshParent;

    void Awake() override { instance = this; }
    void InitGameData(std::string spritename, int cuts, int pieces, int level);
    void PlayMeshMove();
    void ShowCutAndSpriteCount(int count);  // of cuts left
    void PlayEffectAudio(std::string cue);
    void ShowAreaAndResult();
    bool ShowsGuide() const { return guidDlg && guidDlg->activeSelf(); }

private:
    Routine ShowAreaTextAdd(Ref<Text> textObj, int perCount);
    Routine ShowWinOrLossDlg();

    List<Ref<SplitObject>> mesjList;  // the pieces that were scored
};

}

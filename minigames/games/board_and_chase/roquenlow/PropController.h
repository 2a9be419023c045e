#pragma once
#include "minigames/games/board_and_chase/roquenlow/RoQuenlowEnter.h"

namespace RoQuenlow {

// Turns the prop, and with it an unseen copy that casts the shadow. The picture is whole where the copy has no rotation.
class PropController : public Component {
public:
    Ref<Transform> whiteNode, blackNode;  // the prop; its copy
    Vector3 rightRotationEuerAngel;       // the solution
    float blackZ = 0;                     // the copy's depth; 0: the usual one
    Vector3 lastpostion;                  // of the finger
    bool isStart = true;                  // the lights are still off
    bool isFlip = false, isPress = false, isEnd = false;
    bool isNeedTip = false;  // the next touch hides the guide
    bool isGuide = false;    // nothing turns before the first flip
    bool isNormal = true;    // the finger turns the prop; else it twists it about the line of sight
    Ref<Text> angleText;

    void Start() override;
    void Update() override;
    void RotateNode(Vector3 dir);
    void RotateNode2(Vector3 dir);
    static float ChangeNum(float num) { return num < 0 ? num + 360 : num >= 360 ? num - 360 : num; }
    void flipImg();
    void ShouGuide();

private:
    void LightUp();
    void ShowAngle();
    void Press(Vector2 position);
    bool Matches() const;
    void Win();
    void Flipped();
    Routine SlideHand();
    Routine TellThePicture(int textId);
};

}

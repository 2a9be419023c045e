#pragma once
#include "engine/draw/assets/material.h"
#include "minigames/host/luagames/AttackListener.h"

// The small components of this game.
namespace tq::Swindolet {
using namespace engine;

class AnimatorEventListener : public AttackListener<AnimatorEventListener> {};

class CheckOnGround : public Component {
public:
    bool isOnGround = true;  // false from the third check without ground
    bool isEmeny = true;
    bool trackingPlayer = false;  // an enemy is only checked while this is set

    void Start() override;
    void Update() override;

private:
    void Check();
    int groundLayer = 0, groundLayer2 = 0;  // the second one carries only the player
    int sp = 0, notOnGroundTime = 0;
};

struct ModelTypeTexture {
    Ref<Texture> textureRoof, textureWall, textureRoofBg, textureWallBg;
};

// Gives the level one of its themes.
class ChangeMaTexture : public Component {
public:
    Ref<Material> m_Roof_ma, m_Wall_ma, m_Roof_bg_ma, m_Wall__bg_Ma;  // shared: all objects change at once
    List<ModelTypeTexture> modelTexDic;

    void ChangeTextures(int index);
};

enum class EnemyType { Red, Gold, Pink, Purple, White };
class EnemyRangePart : public Component {
public:
    EnemyType enemyType = EnemyType::Red;
    int waveTime = 1;
    bool CanMove = true;
};

}

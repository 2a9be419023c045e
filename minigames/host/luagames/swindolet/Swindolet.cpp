#include "minigames/host/luagames/swindolet/Swindolet.h"
#include "engine/physics/physics.h"

DESCRIBE(tq::Swindolet::AnimatorEventListener, engine::Component) { DESCRIBE_ATTACK_LISTENER }
DESCRIBE(tq::Swindolet::CheckOnGround, engine::Component) { FIELDS(isOnGround, isEmeny, trackingPlayer) }
DESCRIBE(tq::Swindolet::ModelTypeTexture) { FIELDS(textureRoof, textureWall, textureRoofBg, textureWallBg) }
DESCRIBE(tq::Swindolet::ChangeMaTexture, engine::Component) {
    FIELDS(m_Roof_ma, m_Wall_ma, m_Roof_bg_ma, m_Wall__bg_Ma, modelTexDic)
    METHODS(ChangeTextures)
}
DESCRIBE(tq::Swindolet::EnemyType) { VALUES(Red, Gold, Pink, Purple, White) }
DESCRIBE(tq::Swindolet::EnemyRangePart, engine::Component) { FIELDS(enemyType, waveTime, CanMove) }

namespace tq::Swindolet {

void CheckOnGround::Start() {
    trackingPlayer = false;
    groundLayer = LayerMask({"Default"});
    groundLayer2 = LayerMask({"L14"});
}

void CheckOnGround::Update() {
    if (sp == 1 && (!isEmeny || trackingPlayer)) Check();
    sp = 1;  // from the second frame on
}

void CheckOnGround::Check() {
    if (Physics::CheckSphere(transform->position(), 0.4f, isEmeny ? groundLayer : groundLayer | groundLayer2)) {
        notOnGroundTime = 0;
        isOnGround = true;
    } else if (++notOnGroundTime > 2) {
        isOnGround = false;
    }
}

void ChangeMaTexture::ChangeTextures(int index) {
    auto& theme = modelTexDic[index];
    m_Roof_ma->mainTexture(theme.textureRoof);
    m_Wall_ma->mainTexture(theme.textureWall);
    m_Roof_bg_ma->mainTexture(theme.textureRoofBg);
    m_Wall__bg_Ma->mainTexture(theme.textureWallBg);
}

}

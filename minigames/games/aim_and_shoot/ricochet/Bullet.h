#pragma once
#include "engine/device/sound.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/aim_and_shoot/ricochet/Character.h"

namespace Pemoski {

// Flies straight on at constant speed, a ray ahead of itself in every frame. What the ray meets decides by its tag.
class Bullet : public Component {
public:
    float force = 40;
    int collideCount = 15;  // bounces left
    RaycastHit2D hitInfo;
    float speed = 70;
    Vector3 lastPos;
    float dis = 0;         // the way of this frame
    bool isShoot = false;  // flying
    Ref<LevelGameController> levelGameController;
    Ref<ParticleSystem> hitParticle;
    Ref<AudioSource> audioSource;
    Ref<AudioClip> bulletReflectAudio, bulletHitAudio;
    bool isLastBullet = false;  // of the level: its end brings the result
    Ref<Transform> rayStartPoint;
    Ref<SceneObject> rockGo;  // hidden when it stops

    void Awake() override;
    void Update() override;
    void BulletMove();
    void DestroyBullet(Vector2 hitPos);
    void HideTrail() { transform->child(0)->object->SetActive(false); }

protected:
    virtual float Remains() const { return 3.5f; }  // seconds that it lies where it stopped
    virtual void AskForResult();
    virtual void Slacken(Ref<Transform> rope);  // once it is cut
    virtual void LeaveSurface(Vector3 direction);

private:
    int Mask() const;
    void CutRope(Ref<SceneObject> link);
    void Reflect(Vector3 direction);
    float flownFreely_ = 0;  // seconds without a hit
};

}

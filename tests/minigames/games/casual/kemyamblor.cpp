#include "minigames/games/casual/kemyamblor/Giants.h"
#include "tests/minigames/games/GameTest.h"

using namespace KemYamblor::KemYamblor;

namespace {

struct KemYamblorTest : GameTest {
    static Ref<SceneObject> Bullet(const char* harm) {
        auto bullet = CreateObject(harm);
        bullet->tag = "tag2";
        return bullet;
    }
    static void Hit(Ref<TaiTanController> giant, float harm) {
        giant->OnCollider(giant->GetComponentInChildren<TaiTanCollider>()->object, Bullet(Format("{}", harm).c_str()));
    }
};

}

TEST_F(KemYamblorTest, ArmourTakesTheDamageFirstAndNoHealthLeftIsNotYetDead) {
    tq::NativeHost host("KemYamblor", 4);
    host.RunFor(0.5);
    auto giant = Find("Armoured giant")->GetComponent<TaiTanController>();
    const float most = giant->defultBV;
    EXPECT_GE(most, 800);
    EXPECT_LE(most, 880);
    Hit(giant, most / 2);
    EXPECT_EQ(giant->kjBV, 0);
    Hit(giant, most * 5);  // what is too much is lost
    EXPECT_EQ(giant->kjBV, -0.1f);
    EXPECT_EQ(giant->bloodVolume, most);
    Hit(giant, most);
    EXPECT_FALSE(giant->dead());
    Hit(giant, 1);
    EXPECT_TRUE(giant->dead());
    EXPECT_EQ(giant->transform->parent()->name(), "Level");
    host.RunFor(9);  // the pieces of the armour are gone
    EXPECT_EQ(Find("Broken")->transform->childCount(), 0);
}

TEST_F(KemYamblorTest, ABalloonMultipliesTheDamageOfTheNextShots) {
    tq::NativeHost host("KemYamblor", 1);
    host.RunFor(0.5);
    auto level = LevelEnter::Instance;
    auto balloon = level->GetComponentInChildren<HarmAddQiQiu>();
    auto bullet = Instantiate(level->gun->zidan);
    bullet->transform->position(balloon->transform->position() + Vector3(0, 30, -50));
    balloon->transform->localPosition({0, 30, 0});
    balloon->transform->localScale(Vector3::one * 88);
    bullet->GetComponent<RigidBody>()->velocity({0, 0, 1000});
    host.RunFor(0.3);
    EXPECT_FALSE(balloon->object->activeSelf());
    EXPECT_GE(level->HarmAddNumber, 1.1f);
    EXPECT_EQ(level->UIManage->HarmAdd->text(), Format("x{:.1f}", level->HarmAddNumber));
    EXPECT_TRUE(level->UIManage->HarmAdd->object->active());
}

TEST_F(KemYamblorTest, BulletsInTheAirDontCoverADistantGiant) {
    tq::NativeHost host("KemYamblor", 4);
    host.RunFor(3);
    auto level = LevelEnter::Instance;
    auto giant = Find("Giant")->GetComponent<TaiTanController>();
    for (int shot = 0; shot < 10; ++shot) {
        level->gameCamera->transform->LookAt(giant->GetComponentInChildren<TaiTanCollider>()->transform->position());
        level->gun->OnFire();
        host.RunFor(level->gun->speed + 0.02f);
    }
    EXPECT_LT(giant->bloodVolume, giant->defultBV / 2);
}

TEST_F(KemYamblorTest, NothingIsLostWhileTheLastBulletFlies) {
    tq::NativeHost host("KemYamblor", 1);
    host.RunFor(0.5);
    const auto level = LevelEnter::Instance;
    level->gun->killAll = true;
    for (auto& person : level->GetComponentsInChildren<PeoPleController>()) person->Die();
    host.RunFor(1);
    EXPECT_FALSE(level->BeEnd);
    level->gun->killAll = false;
    host.RunFor(0.1);
    EXPECT_TRUE(level->BeEnd);
}

TEST_F(KemYamblorTest, AShatteredBoxFallsIntoClosedPiecesThatBreakAgainUpToTheLimit) {
    auto town = CreateObject("Town");
    auto box = CreateObject("Box", town->transform);
    box->transform->localScale({4, 6, 5});
    box->AddComponent<MeshFilter>()->sharedMesh = Mesh::Shape("box");
    box->AddComponent<MeshRenderer>()->sharedMaterial(Material::Plain(Color::red));
    box->AddComponent<kits::MeshShatter>()->generationLimit = 3;
    for (int generation = 1; generation <= 3; ++generation) {
        const int before = town->transform->childCount();
        for (auto& piece : town->GetComponentsInChildren<kits::MeshShatter>()) piece->Shatter(piece->transform->position());
        Frame();
        EXPECT_EQ(town->transform->childCount() > before, generation < 3);

        float volume = 0;  // what isn't closed would have a wrong one
        for (auto& piece : town->GetComponentsInChildren<MeshFilter>()) {
            auto& at = piece->sharedMesh->vertices();
            auto triangles = piece->sharedMesh->triangles();
            for (int i = 0; i < triangles.count(); i += 3)
                volume += Vector3::Dot(at[triangles[i]], Vector3::Cross(at[triangles[i + 1]], at[triangles[i + 2]])) / 6;
        }
        EXPECT_NEAR(volume, 120, 3) << generation;  // less the dust
    }
}

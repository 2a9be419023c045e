#pragma once
#include "engine/data/bundle.h"
#include "engine/data/codec.h"
#include "engine/data/record.h"
#include "engine/device/app.h"
#include "minigames/kits/brain_teaser/original/assets/Resources.h"
#include "minigames/kits/brain_teaser/original/tools/Timers.h"
#include "tests/minigames/EngineTest.h"
#include "tests/peer.h"
#include <random>

using namespace tqHalcyra::Plugins::Vorsane::VuCore;
using engine::Error;

// An app on its phone, with a package that is a folder.
class InstalledApp : public EngineTest {
protected:
    TemporaryFolder phone;
    std::mt19937 chance{7};

    void SetUp() override {
        EngineTest::SetUp();
        App::dataPath(phone.path + "/apk");
    }
    int Random(int count) { return int(chance() % unsigned(count)); }

    void Packaged(const std::string& name, const std::string& text) const { phone.Write("apk/assets/" + name, text); }
    static std::string UpdateFolder() { return ResourceLoad.GetUpdateResPath() + "/"; }
    static void Updated(const std::string& name, const std::string& text) { ResourceLoad.SaveFile(text, UpdateFolder() + name); }
    static std::string Read(const std::string& path) { return FileSize(path) ? FileBytes(path) : "none"; }

    // Others take real time: the frames go on until it holds.
    static bool Until(const std::function<bool()>& holds) {
        for (int i = 0; i < 20000 && !holds(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frame();
        }
        return holds();
    }
    std::string Shell(const std::string& command) const {  // what it prints
        std::string out;
        std::unique_ptr<FILE, int (*)(FILE*)> pipe(popen(("cd " + phone.path + " && " + command + " 2>&1").c_str(), "r"), pclose);
        for (int c; (c = fgetc(pipe.get())) != EOF;) out += char(c);
        return out;
    }
};

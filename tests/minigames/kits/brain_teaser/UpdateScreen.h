#pragma once
#include "minigames/kits/brain_teaser/original/Managers.h"
#include "minigames/kits/brain_teaser/original/Update.h"
#include "tests/minigames/kits/brain_teaser/InstalledApp.h"

// A game's update screen. It accepts whatever it is asked, and keeps a notice's button for the test to press.
struct UpdateScreen : Component, IDownloadListener {
    std::vector<std::string> shown;
    std::string errors;
    Callback<void()> again, accept;
    int refused = 0;
    int done = 0;  // so often

    int GetLoadCount() override { return 2; }
    bool DoLoad(int step) override { return step == 1 || ++refused > 2; }
    void OnLoadDone() override { ++done; }
    void ShowUpdateView() override {}
    void UpdateProgress(int percent, const std::string& what) override {
        if (!what.empty()) shown.push_back(Format("{} {}", percent, what));
    }
    void ShowTipView(const std::string& tip, const std::string& button, const std::string& error, const Callback<void()>& sure) override {
        shown.push_back(tip + " [" + button + "]");
        errors = error;
        again = sure;
    }
    void ShowConfirmView(const std::string& notice, const Callback<void()>& sure) override {
        shown.push_back(notice);
        accept = sure;
        sure();
    }
    bool over() const { return done || again; }
};

inline std::string DescriptionOf(const AssetTotalInfo& files) { return ToJson(files).Write(); }

#include "framework/server/saving/save_controller.h"

#include <gmock/gmock.h>

#include "engine/base/files.h"
#include "engine/crypto.h"
#include "engine/preferences.h"
#include "framework/server/crypt/secrets.h"
#include "support/full_disk.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::StartsWith;

/// The server, its clock and the listener in one.
struct Far : engine::Object, ISaveRemoteService, ISaveTimeReader, IGameSaveEventListener {
    void Save(const std::string&, const std::string& content, Done onSuccess, Tell) override {
        copies.push_back(content);
        if (answersAtOnce)
            onSuccess();
        else
            late = onSuccess;
    }
    void LoadServerCall(const std::string&, Tell, Tell) override {}
    void LoadWebRequest(const std::string&, Tell, Tell) override {}
    int64_t GetCurrentTimestamp() const override { return now; }

    void OnLocalSaveSuccess() override { heard.push_back("saved"); }
    void OnLocalSaveError(const std::string& error) override { heard.push_back(error); }
    void OnLocalLoadSuccess(const std::string& text) override { heard.push_back(text); }
    void OnLocalLoadError(const std::string& error) override { heard.push_back(error); }
    void OnRemoteSaveSuccess() override { heard.push_back("copied"); }

    int now = 1000000;
    bool answersAtOnce = true;
    Done late;
    std::vector<std::string> copies, heard;
};

class SaveControllerTest : public testing::Test {
protected:
    SaveControllerTest() { Start(); }
    void Start() {
        container = engine::MakeOwned<engine::Container>();
        container->Bind<ISaveRemoteService, ISaveTimeReader, IGameSaveEventListener>().To(*far);
        container->Bind<SaveCoreAdapter>().To<SaveCoreAdapter>();
        container->Bind<SecurityInternalSettings>().To<SecurityInternalSettings>();
        container->Start();
        controller = container->Get<SaveCoreAdapter>().GetSaveController(eSaveEncodeType::AESEncryption, 120);
    }
    void Save(const char* text, bool force = false) { controller->Save(text, file, "Save", force); }
    static int LastCopy() { return engine::Preferences::The().GetInt("LAST_SERVER_SAVE_TIME"); }

    const std::filesystem::path file = engine::SaveFolder() / "deep/down/save.json";
    engine::Owned<Far> far = engine::MakeOwned<Far>();
    engine::Owned<engine::Container> container;
    engine::Owned<SaveController> controller;
};

TEST(SaveEncoderTest, WritesTheFormatOfOldSaves) {
    const AESDataEncoder encoder("test-phrase-01", "saltysalt");
    EXPECT_EQ(engine::ToHex(encoder.EncodeData(R"({"time":1000})")), "544ef6c4f8b24aafecf71e2c8b277cbf");
    EXPECT_EQ(encoder.DecodeData(encoder.EncodeData("")), "");
    const AESDataEncoder other("test-phrase-02", "saltysalt");
    EXPECT_THROW(other.DecodeData(encoder.EncodeData("{}")), std::runtime_error);
    EXPECT_THROW(encoder.DecodeData(R"({"time":1000})"), std::runtime_error) << "a plain file";
}

TEST_F(SaveControllerTest, TheFileIsEncipheredAndItsOwnersAlone) {
    Save("secret");
    EXPECT_EQ(engine::ReadFile(file)->find("secret"), std::string::npos);
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));
    controller->LoadLocal(file);
    EXPECT_EQ(far->heard.back(), "secret");
    controller->LoadLocal(file.parent_path() / "none");
    EXPECT_THAT(far->heard.back(), StartsWith("#Save# Exception thrown while trying to load. Exception Message: "));
}

TEST_F(SaveControllerTest, TheServerGetsACopyMoreThanTwoMinutesAfterTheLast) {
    Save("a");
    far->now += 120;
    Save("b");
    Save("c", true);
    far->now += 121;
    Save("d");
    EXPECT_THAT(far->copies, ElementsAre("a", "c", "d"));
    far->now -= 31536000; // the clock was set back by a year, or it is another server's
    Save("e");
    EXPECT_EQ(far->copies.back(), "e");
}

TEST_F(SaveControllerTest, CopiesDontPileUpWhileTheServerIsSilent) {
    far->answersAtOnce = false;
    for (const char* text : {"a", "b", "c"}) {
        Save(text);
        far->now += 121;
    }
    EXPECT_THAT(far->copies, ElementsAre("a"));
    far->late();
    far->now += 121;
    Save("d");
    EXPECT_THAT(far->copies, ElementsAre("a", "d"));
    far->late = {}; // a restart forgets all questions
    Save("e");
    EXPECT_EQ(far->copies.back(), "e");
}

TEST_F(SaveControllerTest, TheServerGetsACopyEvenIfTheFileCantBeWritten) {
    engine::WriteFile(file.parent_path(), "a file where the folder should be");
    Save("a");
    EXPECT_THAT(far->heard, ElementsAre(StartsWith("#Save# Exception thrown while trying to save."), "copied"));
}

TEST_F(SaveControllerTest, NothingIsEncipheredWithAKeyThatTheNextStartWontFind) {
    std::filesystem::remove_all(engine::SaveFolder());
    {
        const FullDisk full;
        Start();
    }
    Save("a");
    Start();
    controller->LoadLocal(file);
    EXPECT_EQ(far->heard.back(), "a");
}

TEST_F(SaveControllerTest, ACopyCountsWhenTheServerHasTakenIt) {
    far->answersAtOnce = false;
    Save("a");
    EXPECT_EQ(LastCopy(), 0);
    far->now += 5;
    auto late = far->late;
    controller.reset();
    container.reset();
    far.reset(); // the player left while the answer was on its way
    engine::FreeDestroyed();
    late();
    EXPECT_EQ(LastCopy(), 1000000);
}

} // namespace
} // namespace game

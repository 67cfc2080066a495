#pragma once

#include <filesystem>

#include "engine/inject/container.h"
#include "engine/record/fields.h"

namespace game {

/// What only this installation and its server know. None of it is in the source tree, in a log or in analytics.
struct SecurityInternalSettings : engine::Object {
    std::string KEY;           ///< the pass phrase of serverHash
    std::string serverHash;    ///< what calls are signed with, enciphered by StringCipher
    std::string savePass;      ///< the pass phrase of saved games …
    std::string saveSalt;      ///< … and their salt; a game can only be read with the pair that it was written with
    std::string serverAddress; ///< of another server than the built-in one; empty: none

    void List(engine::Fields& f);
    /// Whether the next start will find them. If not, nothing may be enciphered with them.
    bool EnsureKept();

private:
    /// Reads secrets.json in the save folder, or its copy. The first run makes them, readable by their owner alone.
    void OnMade() override;
    /// The file's text if it holds all of them, else an empty one.
    std::string ReadFrom(const std::filesystem::path& file);
    void Draw();
    bool Keep() const;

    std::string _text; ///< as it lies in the files; empty if they can't be read: then these last for this run only
    bool _areKept = false;
};

} // namespace game

#pragma once

#include <algorithm>

#include "engine/canvas/sprite.h"
#include "engine/record/settings.h"
#include "game/cases/criminal_case_type.h"

namespace game {

/// The icon of each type of crime, wherever one is shown.
struct CriminalCasesUISettings : engine::Settings<CriminalCasesUISettings> {
    struct CriminalCaseSetup {
        CriminalCaseType criminalCaseType = CriminalCaseType::Unknown;
        engine::Sprite icon;
        void List(engine::Fields& f) { f("criminalCaseType", criminalCaseType)("icon", icon); }
    };

    std::vector<CriminalCaseSetup> caseIconKeyValues;
    void List(engine::Fields& f) { f("caseIconKeyValues", caseIconKeyValues); }

    /// The first of that type; null if there is none.
    const CriminalCaseSetup* FindSetup(CriminalCaseType type) const {
        const auto found = std::ranges::find(caseIconKeyValues, type, &CriminalCaseSetup::criminalCaseType);
        return found == caseIconKeyValues.end() ? nullptr : &*found;
    }
};

} // namespace game

#pragma once

#include <filesystem>
#include <functional>
#include <stdexcept>
#include <string>

#include "engine/record/json.h"

/// Game data that are written in spreadsheets. The program `sheets` prints what these make of them.
namespace game::kit {

/// A sheet that can't be had, or may not be.
class SheetError : public std::runtime_error {
    using runtime_error::runtime_error;
};

/// Gives a sheet of a document, counted from 1, as the spreadsheets' service answers: {"feed":{"entry":[…]}}. Throws a
/// SheetError if it can't.
using SheetSource = std::function<std::string(const std::string& spreadsheetID, int sheetNumber)>;
/// Answers that were saved as FOLDER/DOCUMENT/NUMBER.json.
SheetSource SavedSheets(std::filesystem::path folder);
/// The service at this address. It waits for each answer, while frames go by: for programs without a game.
SheetSource PublishedSheets(std::string address);

// What isn't the sheet that it should be throws an engine::JsonError.

namespace GachaParser {
/// Lotteries, as GachaController reads them. If only one of the two sheets can't be had, the log says so, and that half
/// is empty.
std::string ParseExcelToJsonString(const SheetSource& source, const std::string& spreadsheetID, int prizesSheetID = 1,
                                   int categorySheetID = 2);
inline std::string ParseExcelGachasStd(const SheetSource& source, const std::string& spreadsheetID, int /*firstPage*/) {
    return ParseExcelToJsonString(source, spreadsheetID);
}
} // namespace GachaParser

namespace GenericParser {
/// Any sheet: its rows by their keys. How a column's name begins tells what is in it: int-, bool-, date- …
engine::Json ParseSheetToObject(const SheetSource& source, const std::string& spreadsheetID, int sheetNumber);
inline std::string ParseSheetToString(const SheetSource& source, const std::string& spreadsheetID, int sheetNumber) {
    return ParseSheetToObject(source, spreadsheetID, sheetNumber).Write();
}
} // namespace GenericParser

} // namespace game::kit

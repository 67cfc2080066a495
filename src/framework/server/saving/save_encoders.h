#pragma once

#include "engine/base/object.h"

namespace game {

/// How a saved text lies in its file.
struct ISaveDataEncoder {
    virtual ~ISaveDataEncoder() = default;
    virtual std::string EncodeData(std::string_view text) const = 0;
    /// Throws a runtime_error if it can tell that the bytes were not made by this encoder.
    virtual std::string DecodeData(std::string_view bytes) const = 0;
};

struct PlainDataEncoder final : ISaveDataEncoder {
    std::string EncodeData(std::string_view text) const override { return std::string(text); }
    std::string DecodeData(std::string_view bytes) const override { return std::string(bytes); }
};

/// The file is enciphered and nothing else, so the same text always makes the same bytes. Pass phrase and salt belong
/// to the file's format: it can only be read with the pair that it was written with.
class AESDataEncoder final : public ISaveDataEncoder {
public:
    AESDataEncoder(std::string_view passPhrase, std::string_view salt);
    std::string EncodeData(std::string_view text) const override;
    std::string DecodeData(std::string_view bytes) const override;

private:
    std::string _key;
    std::string _iv;
};

} // namespace game

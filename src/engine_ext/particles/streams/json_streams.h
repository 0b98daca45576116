// Settings as one JSON object. The slope of a stepped curve is written as Infinity.
#pragma once

#include "src/engine_ext/particles/streams/transfer_kind.h"

#include <memory>
#include <string>

namespace RRP {

// A missing member reads as 0, false or empty. A member of the wrong kind damages the stream.
class JsonRead final : public TransferKind {
public:
    explicit JsonRead(const std::string& text);
    ~JsonRead() override;
    void TransferDeepData(const char* name, const std::function<void()>& members) override;

private:
    void TransferBasicData(BasicField field, const char* name) override;
    void TransferSTLStyleArray(std::vector<Keyframe>& keys, const char* name) override;

    struct Document;
    std::unique_ptr<Document> document;
};

class JsonWrite final : public TransferKind {
public:
    JsonWrite();
    ~JsonWrite() override;
    void TransferDeepData(const char* name, const std::function<void()>& members) override;
    std::string getText() const;

private:
    void TransferBasicData(BasicField field, const char* name) override;
    void TransferSTLStyleArray(std::vector<Keyframe>& keys, const char* name) override;

    struct Output;
    std::unique_ptr<Output> output;
};

}

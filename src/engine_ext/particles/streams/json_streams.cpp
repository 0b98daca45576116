/*
 * Reads and writes settings as nested JSON objects, looking members up by name, so their order in
 * the text does not matter to the reader. Reading keeps a pointer to the current object and moves
 * it down and back up around nested members. Writing sends tokens straight to a text buffer whose
 * outermost object stays open until getText completes a copy.
 */
#include "src/engine_ext/particles/streams/json_streams.h"

#include <rapidjson/document.h>
#include <rapidjson/writer.h>
#include <utility>

namespace RRP {

struct JsonRead::Document {
    const rapidjson::Value* find(const char* name) const
    {
        // A missing object and a value of another kind both look empty here, so lookups inside
        // them need no checks of their own.
        if (!current || !current->IsObject())
            return nullptr;
        const auto member = current->FindMember(name);
        return member != current->MemberEnd() ? &member->value : nullptr;
    }

    // Runs the function with the value as the one in which members are looked up. Tells whether it was of the right kind.
    bool within(const rapidjson::Value* value, const std::function<void()>& members)
    {
        // The members run even for a null or wrong value, so that their fields are still reset.
        // The outer object has to be restored for the fields that follow.
        const rapidjson::Value* outer = std::exchange(current, value);
        members();
        current = outer;
        return !value || value->IsObject();
    }

    rapidjson::Document root;
    const rapidjson::Value* current = &root; // null inside a missing object
};

JsonRead::JsonRead(const std::string& text) : TransferKind(Mode::ReadJson), document(std::make_unique<Document>())
{
    // The iterative parser keeps deeply nested text from using up the call stack. NaN and infinity
    // are accepted because JsonWrite can produce them.
    document->root.Parse<rapidjson::kParseNanAndInfFlag | rapidjson::kParseIterativeFlag>(text.c_str());
    if (document->root.HasParseError() || !document->root.IsObject())
        reject();
}

// Defined here because the unique_ptr needs the complete Document to delete it.
JsonRead::~JsonRead() = default;

void JsonRead::TransferDeepData(const char* name, const std::function<void()>& members)
{
    if (!document->within(document->find(name), members))
        reject();
}

void JsonRead::TransferBasicData(BasicField field, const char* name)
{
    const rapidjson::Value* value = document->find(name);
    // A missing member gives 0. Floats take any number, but integers must be whole: 1.5 is
    // rejected and leaves the field as it was. A bool is true for a JSON true only, so the number
    // 1 reads as false.
    const auto read = [&]<typename T>(T* place) {
        if (!value)
            *place = 0;
        else if (std::is_same_v<T, bool>)
            *place = value->IsTrue();
        else if (std::is_same_v<T, float> && value->IsNumber())
            *place = static_cast<T>(value->GetDouble());
        else if (value->IsInt64())
            *place = static_cast<T>(value->GetInt64());
        else
            reject();
    };
    std::visit(read, field);
}

void JsonRead::TransferSTLStyleArray(std::vector<Keyframe>& keys, const char* name)
{
    keys.clear();
    const rapidjson::Value* array = document->find(name);
    if (!array)
        return;
    if (!array->IsArray())
        return reject();
    for (const rapidjson::Value& element : array->GetArray()) {
        // An element that is no object still adds a key, with its fields read as missing, besides
        // the rejection.
        if (!document->within(&element, [&] { transferElement(keys.emplace_back()); }))
            reject();
    }
}

struct JsonWrite::Output {
    using Utf8 = rapidjson::UTF8<>;

    // Has to be declared before the writer, which is built on it.
    rapidjson::StringBuffer text;
    rapidjson::Writer<rapidjson::StringBuffer, Utf8, Utf8, rapidjson::CrtAllocator, rapidjson::kWriteNanAndInfFlag> writer {
        text
    };
};

JsonWrite::JsonWrite() : TransferKind(Mode::Write), output(std::make_unique<Output>()) { output->writer.StartObject(); }

JsonWrite::~JsonWrite() = default;

void JsonWrite::TransferDeepData(const char* name, const std::function<void()>& members)
{
    output->writer.Key(name);
    output->writer.StartObject();
    members();
    output->writer.EndObject();
}

// The buffer itself stays unclosed, so more fields can follow after a call. It must not be called
// inside a nested object or array, as just one brace is added.
std::string JsonWrite::getText() const { return std::string(output->text.GetString()) + '}'; }

void JsonWrite::TransferBasicData(BasicField field, const char* name)
{
    output->writer.Key(name);
    const auto write = [this]<typename T>(T* place) {
        if constexpr (std::is_same_v<T, bool>)
            output->writer.Bool(*place);
        else if constexpr (std::is_same_v<T, float>)
            output->writer.Double(*place);
        else
            output->writer.Int64(*place);
    };
    std::visit(write, field);
}

void JsonWrite::TransferSTLStyleArray(std::vector<Keyframe>& keys, const char* name)
{
    output->writer.Key(name);
    output->writer.StartArray();
    for (Keyframe& key : keys) {
        output->writer.StartObject();
        transferElement(key);
        output->writer.EndObject();
    }
    output->writer.EndArray();
}

}

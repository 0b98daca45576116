// A piece of a source file that can be changed, and still knows its file and line.
#pragma once

#include "content/tool/build.h"

#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace content {

struct SourceFile {
    Path path;
    std::string shown; // As messages name it: "content/scenes/lives/more.yaml".
};

struct Entry {
    std::string key;
    std::string value; // Of a scalar.
    bool quoted = false;
    bool isList = false;
    std::vector<Entry> children; // Of a map or a list.
    std::shared_ptr<const SourceFile> file;
    size_t line = 0;

    const Entry* find(std::string_view name) const; // Null without it.
    Entry* find(std::string_view name);
    Entry& member(const std::string& name); // Made when it is missing.
    void remove(std::string_view name);
    std::string text(std::string_view name, const std::string& otherwise = "") const;
    bool says(std::string_view name) const; // A switch is yes or no; one that is not written is off.
    std::span<const Entry> all(std::string_view name) const; // The member's children; a scalar is its own only one.
    std::span<const Entry> items() const;
    const std::string& item(size_t index) const; // Must be there.
    bool isEmpty() const { return value.empty() && !quoted && children.empty(); }

    // New entries that stand on this one's line.
    Entry scalar(std::string newKey, std::string newValue) const;
    Entry list(std::string newKey, std::vector<Entry> newItems) const;
    Entry pair(std::string newKey, const std::string& first, const std::string& second) const;
    Entry map(std::string newKey, std::vector<Entry> members) const;
    Entry renamed(std::string newKey) const;

    void allowOnly(std::string_view keys, std::string_view further = {}) const; // Both list keys with blanks between them.
    std::string where() const { return file->shown + ":" + std::to_string(line); }
    [[noreturn]] void fail(const std::string& message) const;
};

Entry readEntries(const Content& content, const Path& file);
Entry parseEntries(const Content& content, const Path& file, std::string_view text); // A part of the file.

// A node, function, step or item that names "coin_[1..8]" becomes eight, each with its number in all such places.
void writeOutRanges(Entry& entry);

// Splits at a separator outside quotes, braces and brackets. The parts are trimmed, and empty ones are left out.
std::vector<std::string> splitOutside(std::string_view text, char separator);

std::vector<std::string> variablesIn(const Entry& entry); // All that stands in braces, each once.
float plainNumber(const Entry& entry, const std::string& word); // "50%" is a half.
bool isPlainNumber(const std::string& word);

}

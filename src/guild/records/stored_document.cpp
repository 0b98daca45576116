/*
 * Saves a document by comparing each key of contents() with the stored value, and sets only those
 * that differ before the flush.
 */
#include "src/guild/records/stored_document.h"

namespace guild {

StoredDocument::StoredDocument(const std::string& key, Place place)
{
    fileMode = place == Place::File;
    setMainDataKey(key);
    setBackEvent("appEnterBackground");
}

void StoredDocument::saveData()
{
    for (const auto& [key, value] : contents()) {
        if (getJsonForKey(key) != value)
            setJsonForKey(key, value);
    }
    flush();
}

}

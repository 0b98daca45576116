// Keeps a Protocol Buffers message in a file of the writable folder.
#pragma once

#include <functional>
#include <string>

namespace google::protobuf {
class MessageLite;
}

namespace actlib {

class MessageFile {
public:
    // Reads the message, which must outlive this object. A damaged file reads as empty and is kept as "NAME.damaged".
    MessageFile(std::string name, google::protobuf::MessageLite* message);

    void save(); // Within a kv::Batch, a kill leaves both the new message and the rest of the batch, or neither.
    void change(const std::function<void()>& changes); // Saves once, after all of them, so that a kill cannot part them.

private:
    const std::string name;
    google::protobuf::MessageLite* const message;
    int openChanges = 0;
};

}

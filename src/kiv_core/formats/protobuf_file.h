// Protobuf messages as files in the writable folder.
#pragma once

#include <string>

namespace google::protobuf {
class MessageLite;
}

namespace kivutils {

bool protobufLoad(const std::string& name, google::protobuf::MessageLite* message); // false and cleared when damaged
bool protobufSave(const std::string& name, google::protobuf::MessageLite* message);

}

// Reads and writes scrambled level files.
#pragma once

#include <string>

namespace google::protobuf {
class MessageLite;
}

namespace actlib::DigUtils {

bool protobufLoad(const std::string& path, google::protobuf::MessageLite* message); // Looks through the search paths.
void protobufSave(const std::string& path, google::protobuf::MessageLite* message);

}

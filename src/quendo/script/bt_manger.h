// The clock of all scripts, and the variables they share.
#pragma once

#include "platform/engine/object/ref.h"
#include "src/quendo/script/tressil_file_manager.h"
#include "src/quendo/script/zappet_error_info.h"

#include <map>
#include <string>

class BTManger : public vestra::Ref {
public:
    static BTManger* getInstance(); // from the first call on trees are read through the engine

    void startGame(); // the clock begins at 0 and goes on with every frame
    void update(float);
    void updateTime(float);

    void setGlobalDataVar(const std::string& name, const std::string& value);
    std::string getGlobalDataVar(const std::string& name, ZappetErrorInfo& error) const;

private:
    double startTime = 0;
    int frameCount = 0;
    std::map<std::string, std::string> globalVariables;
    tressil::TressilFileManager files;
};

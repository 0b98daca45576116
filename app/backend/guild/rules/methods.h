// The unary methods of the local guild server, as a table from a method's name to its function.
#pragma once

#include "app/backend/guild/rules/world.h"

#include <map>

namespace backend::guilds {

struct Method {
    // A function either fills a response or, where that is empty, takes none. It refuses by throwing a Refusal.
    template <typename Request, typename Response>
    Method(const char* service, void (*function)(World&, const Request&, Response&))
        : service(service)
        , run([function](World& world, const std::string& bytes) {
            Response response;
            function(world, parse<Request>(bytes), response);
            return response.SerializeAsString();
        })
    {
    }
    template <typename Request> Method(const char* service, void (*function)(World&, const Request&))
        : service(service)
        , run([function](
                  World& world, const std::string& bytes) { return function(world, parse<Request>(bytes)), std::string(); })
    {
    }

    std::string service;
    std::function<std::string(World&, const std::string& request)> run;

private:
    template <typename Request> static Request parse(const std::string& bytes)
    {
        Request request;
        require(request.ParseFromString(bytes), InvalidGameData);
        return request;
    }
};

using Methods = std::map<std::string, Method>; // no two services have a method of one name

Methods accountMethods();
Methods membershipMethods();
Methods giftMethods();
Methods eventMethods();
const Methods& allMethods();

// What the made-up players and the passing of time need besides the methods.
bool isOpenLifeRequest(const ChatMessage& message);
bool startEventsWhenDue(World& world); // whether one was
void addEventPoints(World& world, const Player& member, int points);

}

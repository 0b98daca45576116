/*
 * Gives a backend the fixed answers and no other service.
 */
#include "app/host/services.h"

#include "app/backend/answers/fixed_answers.h"

void addAllServices(backend::Backend& backend) { backend::serveFixedAnswers(backend); }

#pragma once

namespace sandbox {

struct PaidStage {  // by the character's number: what it may clear, once
    int stage = -1;
    bool looted = false;  // and now waits for the report of the clear
};

}  // namespace sandbox

/*
 * Checks the order, stopping, restarting and growth of a processor chain. The processors append
 * signs to one shared response, so the final text shows which of them ran and in what order.
 */
#include "engine/data/processor_chain.h"

#include <gtest/gtest.h>

namespace {

using Chain = IProcessorChain<int, std::string>;

struct Step final : IProcessor<int, std::string> {
    std::function<void(int, std::string&, Chain&)> act;
    explicit Step(std::function<void(int, std::string&, Chain&)> a) : act(std::move(a)) {}
    void DoProcess(int request, std::string& response, Chain& chain) override { act(request, response, chain); }
};

auto Write(char sign) {
    return std::make_shared<Step>([sign](int request, std::string& response, Chain& chain) {
        response += sign;
        chain.DoProcess(request, response);
    });
}

std::string Answer(Chain& chain, int request = 0) {
    std::string response;
    chain.DoProcess(request, response);
    return response;
}

TEST(ProcessorChainTest, ProcessorsRunInOrderUntilOneAnswers) {
    ProcessorChain<int, std::string> chain;
    EXPECT_EQ(Answer(chain), "");
    auto first = Write('a');
    // The second `first` is the same pointer and is ignored; otherwise the answer below would
    // begin with "aba".
    chain.AddProcessor(first).AddProcessor(Write('b')).AddProcessor(first);
    chain.AddProcessor(std::make_shared<Step>([](int, std::string& response, Chain&) { response += '!'; }))
        .AddProcessor(Write('c'));
    EXPECT_EQ(Answer(chain), "ab!");
    // The "!" step did not pass the request on, so the chain still points at the fourth processor.
    EXPECT_EQ(Answer(chain), "c"); // because it was not reset
    EXPECT_EQ(Answer(chain), "");
    chain.Reset();
    EXPECT_EQ(Answer(chain), "ab!");

    chain.Release();
    // `Release` removes the processors but keeps the room that was counted for them.
    EXPECT_EQ(chain.Size(), 10u);
    chain.AddProcessor(Write('d'));
    EXPECT_EQ(Answer(chain), "d");
}

TEST(ProcessorChainTest, AProcessorMayRestartTheChainWithAnotherRequest) {
    ProcessorChain<int, std::string> chain;
    chain.AddProcessor(Write('a'))
        .AddProcessor(std::make_shared<Step>([](int request, std::string& response, Chain& chain) {
            if (request == 1) {
                response += "full ";
                return;
            }
            // The first pass wrote "a" with request 0. After the reset, request 1 runs through "a"
            // again and ends in this same step with "full "; then the outer call goes on and adds
            // "after".
            chain.Reset();
            chain.DoProcess(1, response);
            response += "after";
        }));
    EXPECT_EQ(Answer(chain), "aafull after");
}

TEST(ProcessorChainTest, AFullChainGrowsByTenPlaces) {
    ProcessorChain<int, std::string> chain;
    // From 'a' to 'k' these are eleven processors, one more than the first ten places.
    for (char sign = 'a'; sign < 'l'; sign++) chain.AddProcessor(Write(sign));
    EXPECT_EQ(chain.Size(), 20u);
    EXPECT_EQ(Answer(chain), "abcdefghijk");
}

} // namespace

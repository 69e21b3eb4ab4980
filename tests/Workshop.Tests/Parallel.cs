using Xunit.Sdk;
using Xunit.v3;

// Each journey and each piece has programs of its own in this process. How many of these run at once, their seats and places decide.
[assembly: Parallelization(Mode = ParallelMode.All, MaxThreads = -1)]

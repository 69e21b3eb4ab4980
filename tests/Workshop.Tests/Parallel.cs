using Xunit.Sdk;
using Xunit.v3;

// Each journey and each piece has a program of its own in this process, which keeps a processor busy.
[assembly: Parallelization(Mode = ParallelMode.All)]

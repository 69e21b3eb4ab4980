using Xunit.Sdk;
using Xunit.v3;

// Each journey and each piece has its own programs in this process. All tests run in parallel; WorkshopSlots limits how many programs do.
[assembly: Parallelization(Mode = ParallelMode.All, MaxThreads = -1)]

using Xunit.Sdk;
using Xunit.v3;

// Journeys only wait for the programs that they start, so all tests run in parallel. ProgramSlots limits how many programs run at once.
[assembly: Parallelization(Mode = ParallelMode.All, MaxThreads = -1)]

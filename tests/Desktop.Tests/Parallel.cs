using Xunit.Sdk;
using Xunit.v3;

// Journeys only wait for programs of their own. How many of these run at once, their seats decide.
[assembly: Parallelization(Mode = ParallelMode.All, MaxThreads = -1)]

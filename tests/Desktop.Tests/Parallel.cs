using Xunit.Sdk;
using Xunit.v3;

// Journeys spend most of their time waiting, each with a program and servers of its own.
[assembly: Parallelization(Mode = ParallelMode.All)]

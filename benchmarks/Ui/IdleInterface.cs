namespace Benchmarks;

/// <summary>300 elements on show, and nothing changes: at most a fifth of what it costs to paint them all.</summary>
public sealed class IdleInterface : InterfaceBenchmark;

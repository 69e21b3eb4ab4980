namespace Benchmarks;

/// <summary>300 visible elements, and nothing changes: at most a fifth of what it costs to paint them all.</summary>
public sealed class IdleInterface : InterfaceBenchmark;

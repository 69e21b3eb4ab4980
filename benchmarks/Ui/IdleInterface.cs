namespace Benchmarks;

public sealed class IdleInterface : InterfaceBenchmark;

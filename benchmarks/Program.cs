using Benchmarks;

// Measures every case, or those whose name holds one of the given words.
var cases = typeof(Benchmark).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Benchmark)) && !type.IsAbstract);
foreach (var type in cases.OrderBy(type => type.Name))
{
    var benchmark = (Benchmark)Activator.CreateInstance(type)!;
    if (
        benchmark.IsLong
            ? args.Contains(benchmark.Name)
            : args.Length == 0 || args.Any(word => benchmark.Name.Contains(word, StringComparison.OrdinalIgnoreCase))
    )
        Console.WriteLine(benchmark.Measure());
}
if (args.Length == 0 || args.Any(word => FishingServer.Name.Contains(word, StringComparison.OrdinalIgnoreCase)))
    Console.WriteLine(await Task.Run(FishingServer.MeasureAsync));

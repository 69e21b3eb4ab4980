using Benchmarks;

Console.WriteLine(Measurement.Head);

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
        Console.WriteLine(LineOf(benchmark));
}
if (args.Length == 0 || args.Any(word => FishingServer.Name.Contains(word, StringComparison.OrdinalIgnoreCase)))
    Console.WriteLine(await Task.Run(FishingServer.MeasureAsync));

// One case that fails does not keep the others from being measured.
static string LineOf(Benchmark benchmark)
{
    try
    {
        return benchmark.Measure();
    }
    catch (Exception failure)
    {
        Environment.ExitCode = 1;
        return $"{benchmark.Name}: failed. {failure}";
    }
}

using Benchmarks;

// Measures every case, or those whose names hold one of the given words. "=home" is only the case with this name, and "--names" lists them instead.
var isList = args is ["--names", ..];
var words = isList ? args[1..] : args;
if (!isList)
    Console.WriteLine(Measurement.Head);

var cases = typeof(Benchmark).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Benchmark)) && !type.IsAbstract);
foreach (var type in cases.OrderBy(type => type.Name))
{
    var benchmark = (Benchmark)Activator.CreateInstance(type)!;
    if (benchmark.IsLong ? words.Contains(benchmark.Name) : IsChosen(benchmark.Name))
        Console.WriteLine(isList ? benchmark.Name : LineOf(benchmark));
}
if (IsChosen(FishingServer.Name))
    Console.WriteLine(isList ? FishingServer.Name : await Task.Run(FishingServer.MeasureAsync));

bool IsChosen(string name) =>
    words.Length == 0 || words.Any(word => word.StartsWith('=') ? name == word[1..] : name.Contains(word, StringComparison.OrdinalIgnoreCase));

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

using System.Diagnostics;
using Benchmarks;

// Measures every case, or those whose name holds one of the given words: milliseconds of a frame, those of its slowest hundredth, the work of
// all processors together (which a busy machine changes least), and what it allocates.
const int frames = 600;
var times = new double[frames];

var cases = typeof(Benchmark).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Benchmark)) && !type.IsAbstract).OrderBy(type => type.Name);
Console.WriteLine($"{"case", -40} {"median ms", 10} {"1 % above", 10} {"work ms", 10} {"bytes", 10}");
foreach (var type in cases.Where(type => args.Length == 0 || args.Any(word => type.Name.Contains(word, StringComparison.OrdinalIgnoreCase))))
{
    var benchmark = (Benchmark)Activator.CreateInstance(type)!;
    using var app = TestApp.Start(benchmark.Options);
    benchmark.SetUp();

    // The runtime compiles what runs often a second time, better; that takes a while.
    for (var started = Stopwatch.GetTimestamp(); Stopwatch.GetElapsedTime(started).TotalSeconds < 2; )
        Run();
    GC.Collect();
    var allocated = GC.GetAllocatedBytesForCurrentThread();
    var worked = Environment.CpuUsage.TotalTime;
    Run();
    worked = Environment.CpuUsage.TotalTime - worked;
    allocated = GC.GetAllocatedBytesForCurrentThread() - allocated;
    Array.Sort(times);
    Console.WriteLine(
        $"{type.Name, -40} {times[frames / 2], 10:F3} {times[^(frames / 100)], 10:F3} {worked.TotalMilliseconds / frames, 10:F3} {allocated / frames, 10}"
    );

    void Run()
    {
        for (var i = 0; i < frames; i++)
        {
            var started = Stopwatch.GetTimestamp();
            benchmark.BeforeFrame();
            app.Frames();
            times[i] = Stopwatch.GetElapsedTime(started).TotalMilliseconds;
        }
    }
}

/*
 * Writes about 20 MB to a log and checks that the newest line survives while the whole folder
 * stays small.
 */
namespace Tesmira.LocalServers;

public sealed class LogWriterTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tesmira-log").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void A_log_that_never_stops_growing_keeps_only_its_newest_megabytes()
    {
        var file = Path.Combine(_folder, "log.txt");
        using (var log = RequestLog.Open(file))
            for (var i = 0; i < 20_000; i++)
                log.WriteLine($"{i} {new string('x', 1000)}");

        Assert.StartsWith("19999 ", File.ReadLines(file).Last());
        // All files of the folder count, so older parts kept beside log.txt fall under the limit
        // of 9 MiB too.
        Assert.InRange(Directory.GetFiles(_folder).Sum(static path => new FileInfo(path).Length), 1 << 20, 9 << 20);
    }
}

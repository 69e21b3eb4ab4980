namespace Tesmira.Desktop;

/// <summary>Everything that the view told its host in this run, one line each, in "events.txt" of the user.</summary>
internal sealed class HostLog(string folder)
{
    private readonly StreamWriter _lines = new(
        new FileStream(Path.Combine(folder, "events.txt"), FileMode.Create, FileAccess.Write, FileShare.ReadWrite)
    )
    {
        AutoFlush = true,
    };

    public void Write(string kind, string json) => _lines.WriteLine($"{DateTime.Now:HH:mm:ss.fff} {kind} {json}");
}

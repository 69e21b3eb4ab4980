namespace Tesmira.Desktop;

/// <summary>Everything that the view told its host in this run, one line each, in "events.txt" of the user. A disk without room ends it.</summary>
internal sealed class HostLog(string folder)
{
    private TextWriter _lines = Open(Path.Combine(folder, "events.txt"));

    public void Write(string kind, string json)
    {
        try
        {
            _lines.WriteLine($"{DateTime.Now:HH:mm:ss.fff} {kind} {json}");
        }
        catch (IOException)
        {
            _lines = TextWriter.Null;
        }
    }

    private static TextWriter Open(string file)
    {
        try
        {
            return new StreamWriter(new FileStream(file, FileMode.Create, FileAccess.Write, FileShare.ReadWrite)) { AutoFlush = true };
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return TextWriter.Null;
        }
    }
}

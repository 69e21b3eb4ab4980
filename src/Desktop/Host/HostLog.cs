namespace Tesmira.Desktop;

/// <summary>
/// What the view told its host in this run, what the program logged and which bundles it fetched, in the user's "events.txt". Logging stops when the
/// disk is full.
/// </summary>
internal sealed class HostLog(string folder)
{
    private TextWriter _lines = Open(FileOf(folder));

    public void Write(string kind, string text)
    {
        try
        {
            _lines.WriteLine($"{DateTime.Now:HH:mm:ss.fff} {kind} {text}");
        }
        catch (IOException)
        {
            _lines = TextWriter.Null;
        }
    }

    public static string FileOf(string userFolder) => Path.Combine(userFolder, "events.txt");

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

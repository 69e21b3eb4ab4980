using System.Text;

namespace Tesmira.LocalServers;

/// <summary>
/// A log that never throws: on a full disk a line is lost, but the work that logs it continues. A long file is renamed, and a new one begun.
/// </summary>
/// <param name="path">Null for the console.</param>
internal sealed class LogWriter(string? path) : TextWriter
{
    private const int MaxBytes = 4 << 20;
    private TextWriter _lines = path is null ? Console.Out : OpenFile(path);

    public override Encoding Encoding => _lines.Encoding;

    public override void Write(char value) => Write(value.ToString());

    public override void WriteLine(string? value) => Write(value + NewLine);

    public override void Write(string? value)
    {
        try
        {
            if (path is not null && _lines is StreamWriter { BaseStream.Position: > MaxBytes })
                BeginAnew(path);
            _lines.Write(value);
        }
        catch (IOException)
        {
            // A full disk, or a terminal that has been closed.
        }
    }

    /// <summary>Appends to the existing file, so that the stack trace of a crash stays.</summary>
    private static StreamWriter OpenFile(string path) => new(path, append: true) { AutoFlush = true };

    private void BeginAnew(string file)
    {
        _lines.Dispose();
        try
        {
            File.Move(file, Path.ChangeExtension(file, "old.txt"), overwrite: true);
        }
        finally
        {
            _lines = OpenFile(file);
        }
    }
}

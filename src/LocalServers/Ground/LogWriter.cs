using System.Text;

namespace Tesmira.LocalServers;

/// <summary>Never throws: a line for which there is no room is lost, and the work that it tells of goes on.</summary>
internal sealed class LogWriter(TextWriter lines) : TextWriter
{
    public override Encoding Encoding => lines.Encoding;

    public override void Write(char value) => Write(value.ToString());

    public override void WriteLine(string? value) => Write(value + NewLine);

    public override void Write(string? value)
    {
        try
        {
            lines.Write(value);
        }
        catch (IOException)
        {
            // A full disk, or a screen that has been closed.
        }
    }
}

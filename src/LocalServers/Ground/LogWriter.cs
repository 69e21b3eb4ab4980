using System.Text;

namespace Tesmira.LocalServers;

/// <summary>A writer that never throws: on a full disk a line is lost, but the work that logs it continues.</summary>
internal sealed class LogWriter(TextWriter inner) : TextWriter
{
    public override Encoding Encoding => inner.Encoding;

    public override void Write(char value) => Write(value.ToString());

    public override void WriteLine(string? value) => Write(value + NewLine);

    public override void Write(string? value)
    {
        try
        {
            inner.Write(value);
        }
        catch (IOException)
        {
            // A full disk, or a terminal that has been closed.
        }
    }
}

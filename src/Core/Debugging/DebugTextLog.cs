using System.Globalization;

namespace Tesmira.Core;

/// <summary>The last messages of a log, newest first. Each has its own text component, so that a new one doesn't lay out the others again.</summary>
public sealed class DebugTextLog(SceneObject list, int maxMessageCount)
{
    private const int MaxCharacterCount = 10_000;

    private readonly Queue<PlainText> _lines = [];

    public void AddText(string message, Color color)
    {
        var line = _lines.Count < maxMessageCount ? list.AddText("Message") : _lines.Dequeue();
        var stamped = string.Format(CultureInfo.InvariantCulture, "{0:mm分ss秒fff}:{1}", DateTime.Now, message);
        line.Text = stamped.Length > MaxCharacterCount ? stamped[..(MaxCharacterCount - 3)] + "..." : stamped;
        line.Size = 11;
        line.Color = color;
        line.Owner.SiblingIndex = 0;
        _lines.Enqueue(line);
    }

    public void Clear()
    {
        list.DestroyChildren();
        _lines.Clear();
    }
}

using System.Globalization;

namespace Tesmira.Core;

/// <summary>The last messages of a log, newest first. Each is a text of its own, so a new one lays out no other.</summary>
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

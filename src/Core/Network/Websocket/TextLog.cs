/*
 * Holds at most LineCount lines; AddText and Clear only mark a change, and the next OnUpdate
 * rebuilds the label once, however many messages came in between.
 */
using System.Globalization;

namespace Tesmira.Core;

/// <summary>Shows the latest lines of a log in the label of its object, newest first.</summary>
public sealed class TextLog : Component
{
    private string[] _lines = [];
    private bool _changed = true;

    [Authored]
    public int LineCount { get; set; } = 13;

    public void AddText(string message)
    {
        var stamped = string.Format(CultureInfo.InvariantCulture, "{0:mm分ss秒fff}:", DateTime.Now) + message;
        // A message of two lines takes two places, and only its first line carries the time.
        _lines = [.. stamped.Split('\n').Concat(_lines).Take(LineCount)];
        _changed = true;
    }

    public void Clear()
    {
        _lines = [];
        _changed = true;
    }

    protected override void OnUpdate()
    {
        if (_changed)
            Owner.Require<TextGraphic>().Text = string.Concat(_lines.Select(static line => line + "\n"));
        _changed = false;
    }
}

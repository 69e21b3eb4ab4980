/*
 * Builds a text from script values and shows it in a text graphic or the debug panel. Both actions
 * call FormatText at each run, so the text holds the values of that moment.
 */
using System.Globalization;

namespace Tesmira.Worlds;

/// <summary>Puts values into a text: "{0} of {1:0.0}". A format that does not fit its values is left unformatted.</summary>
public abstract class WorldTextAction : WorldAction
{
    [Authored]
    private readonly WorldAnyProperty[] _values = [];

    [Authored]
    private readonly string _format = "";

    /// <summary>
    /// Created on first use and reused; each run overwrites all its slots.
    /// </summary>
    private object?[]? _args;

    protected string FormatText(IWorldVariableContext context)
    {
        _args ??= new object?[_values.Length];
        // An empty value becomes null, which string.Format prints as nothing.
        for (var i = 0; i < _args.Length; i++)
            _args[i] = _values[i].GetBoxedValue(context)?.GetValueAsObject();
        try
        {
            // The invariant culture makes 0.5 read the same on devices of any language.
            return string.Format(CultureInfo.InvariantCulture, _format, _args);
        }
        catch (FormatException)
        {
            return _format;
        }
    }
}

public sealed class WorldSetTextAction : WorldTextAction
{
    [Authored]
    private readonly TextGraphic _text;

    protected override void OnInvokeAction(WorldActionArguments arguments) => _text.Text = FormatText(arguments.VariableContext);
}

/// <summary>Writes to the world's debug panel.</summary>
public sealed class WorldDebugLogAction : WorldTextAction
{
    protected override void OnInvokeAction(WorldActionArguments arguments) => WorldDebugLog.AddLog(FormatText(arguments.VariableContext));
}

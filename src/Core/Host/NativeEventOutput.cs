namespace Tesmira.Core;

/// <summary>Makes the events that the host understands, ready for <see cref="INativeInterfaceOutput.SendEvent(Dictionary{string, object?})"/>.</summary>
public static partial class NativeEventOutput
{
    /// <summary>The event as it is sent; without details it has no "param".</summary>
    public static Dictionary<string, object?> Make(Name name, Action action, params ReadOnlySpan<(string Key, object? Value)> param)
    {
        var output = new Dictionary<string, object?> { ["name"] = name.ToString(), ["action"] = action.ToString() };
        if (param.Length > 0)
        {
            var details = new Dictionary<string, object?>(param.Length);
            foreach (var (key, value) in param)
                details.Add(key, value);
            output["param"] = details;
        }
        return output;
    }
}

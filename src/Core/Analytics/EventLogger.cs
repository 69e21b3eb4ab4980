namespace Tesmira.Core;

/// <summary>Sends events to the host, which records them.</summary>
public sealed class EventLogger(INativeInterfaceOutput nativeInterfaceOutput)
{
    /// <summary>The host's analytics silently drop events with more parameters.</summary>
    private const int MaxParameters = 25;
    private readonly MetricsContext _environment = new();

    /// <summary>The current state of the program, which events logged from now on can include.</summary>
    public IMetricsContextSetter Environment => _environment;

    public void Log(EventLogDefinition definition) => Send(definition, []);

    public void Log<T>(EventLogDefinition<T> definition, T eventArguments)
    {
        var arguments = new EventArguments();
        definition.Binder(arguments, eventArguments);
        Send(definition.Definition, arguments.Arguments);
    }

    /// <summary>If a parameter can't be computed, only the event is lost: the caller sees no exception.</summary>
    private void Send(EventLogDefinition definition, List<EventParameter> arguments)
    {
        try
        {
            if (BuildParameters(definition, arguments) is { } parameters)
                nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeUserEventLog(definition.EventName, parameters));
        }
        catch (Exception error)
        {
            App.Log.Warning($"The event \"{definition.EventName}\" is not sent: {error.Message}");
        }
    }

    /// <summary>Null when a condition fails or a required value is missing.</summary>
    private Dictionary<string, object?>? BuildParameters(EventLogDefinition definition, List<EventParameter> arguments)
    {
        if (!definition.Conditions.All(condition => condition.TryGetValue(_environment, out var holds) && holds))
            return null;
        if (definition.Parameters.Count + arguments.Count > MaxParameters)
            throw new InvalidOperationException($"It has more than {MaxParameters} parameters.");
        var values = new Dictionary<string, object?>();
        foreach (var parameter in definition.Parameters.Concat(arguments))
            if (parameter.Value.TryGetValue(_environment, out var value))
                values[parameter.Name] = value;
            else if (!parameter.IsOptional)
                return null;
        return values;
    }
}

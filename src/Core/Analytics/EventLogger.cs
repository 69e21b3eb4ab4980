namespace Tesmira.Core;

/// <summary>Logs events of <see cref="EventLogs"/> with what holds at the moment.</summary>
public interface IEventLogger
{
    /// <summary>Values that later events may carry.</summary>
    IMetricsContextSetter Environment { get; }

    void Log(EventLogDefinition definition);

    void Log<T>(EventLogDefinition<T> definition, T eventArguments);
}

/// <summary>Every event goes to the host, which records it.</summary>
public sealed class EventLogger(INativeInterfaceOutput nativeInterfaceOutput) : IEventLogger
{
    /// <summary>The host's analytics take no more; a longer event would be lost there without a word.</summary>
    private const int MostParameters = 25;
    private readonly MetricsContext _environment = new();

    public IMetricsContextSetter Environment => _environment;

    public void Log(EventLogDefinition definition) => Send(definition.EventName, definition.Make(_environment));

    public void Log<T>(EventLogDefinition<T> definition, T eventArguments) =>
        Send(definition.EventName, definition.Make(_environment, eventArguments));

    private void Send(string eventName, Dictionary<string, object?>? parameters)
    {
        if (parameters is null)
            return;
        if (parameters.Count > MostParameters)
            App.Log.Warning($"The event \"{eventName}\" has {parameters.Count} parameters and is not sent.");
        else
            nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeUserEventLog(eventName, parameters));
    }
}

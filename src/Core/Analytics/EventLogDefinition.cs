using System.Globalization;

namespace Tesmira.Core;

/// <summary>An event as it is declared once: its name, and where its parameters come from.</summary>
public sealed class EventLogDefinition
{
    private readonly IReadOnlyList<EventLogDefinitionBuilder.Parameter> _parameters;

    internal EventLogDefinition(string eventName, IReadOnlyList<EventLogDefinitionBuilder.Parameter> parameters) =>
        (EventName, _parameters) = (eventName, parameters);

    public string EventName { get; }

    /// <summary>The parameters as they stand now; null when a needed one is missing, and the event is not sent.</summary>
    internal Dictionary<string, object?>? Make(IMetricsContextGetter context)
    {
        var values = new Dictionary<string, object?>();
        foreach (var parameter in _parameters)
            if (parameter.TryRead(context, out var value))
                values[parameter.Name] = value;
            else if (!parameter.IsOptional)
                return null;
        return values;
    }
}

/// <summary>An event that also carries something of the moment, without which it cannot be logged.</summary>
public sealed class EventLogDefinition<T>
{
    private readonly EventLogDefinition _event;
    private readonly Action<EventArguments, T> _binder;

    internal EventLogDefinition(EventLogDefinition @event, Action<EventArguments, T> binder) => (_event, _binder) = (@event, binder);

    public string EventName => _event.EventName;

    /// <inheritdoc cref="EventLogDefinition.Make"/>
    internal Dictionary<string, object?>? Make(IMetricsContextGetter context, T arguments)
    {
        var values = _event.Make(context);
        if (values is not null)
            _binder(new EventArguments(values), arguments);
        return values;
    }
}

/// <summary>Takes the values of one logged event, as text unless they are set raw.</summary>
public readonly struct EventArguments(Dictionary<string, object?> values)
{
    public void SetValue<T>(string name, T value) => values[name] = Text(value);

    public void SetRawValue<T>(string name, T value) => values[name] = value;

    internal static string Text<T>(T value) =>
        value switch
        {
            float number => number.ToString("G7", CultureInfo.InvariantCulture),
            IFormattable formattable => formattable.ToString(null, CultureInfo.InvariantCulture),
            _ => value?.ToString() ?? "",
        };
}

/// <summary>Declares an event in one chain.</summary>
public sealed class EventLogDefinitionBuilder(string eventName)
{
    internal delegate bool Reader(IMetricsContextGetter context, out object? value);

    internal sealed record Parameter(string Name, bool IsOptional, Reader TryRead);

    private readonly List<Parameter> _parameters = [];

    /// <summary>An event of a family, told apart by an item name.</summary>
    public EventLogDefinitionBuilder(string eventName, string itemNameKey, string itemName)
        : this(eventName) =>
        _parameters.Add(
            new Parameter(
                itemNameKey,
                IsOptional: false,
                (IMetricsContextGetter _, out object? value) =>
                {
                    value = itemName;
                    return true;
                }
            )
        );

    /// <summary>Without this value the event is not sent.</summary>
    public EventLogDefinitionBuilder Must<T>(string name, IEventValueDefinition<T> value) => Add(name, isOptional: false, value);

    public EventLogDefinitionBuilder Optional<T>(string name, IEventValueDefinition<T> value) => Add(name, isOptional: true, value);

    public EventLogDefinition Build() => new(eventName, _parameters);

    public EventLogDefinition<T> Build<T>(Action<EventArguments, T> binder) => new(Build(), binder);

    private EventLogDefinitionBuilder Add<T>(string name, bool isOptional, IEventValueDefinition<T> definition)
    {
        _parameters.Add(
            new Parameter(
                name,
                isOptional,
                (IMetricsContextGetter context, out object? value) =>
                {
                    var there = definition.TryGetValue(context, out var typed);
                    value = EventArguments.Text(typed);
                    return there;
                }
            )
        );
        return this;
    }
}

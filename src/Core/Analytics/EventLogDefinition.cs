using System.Globalization;

namespace Tesmira.Core;

/// <summary>The declaration of an event: its name, when it is sent, and where its parameters come from.</summary>
public sealed record EventLogDefinition(
    string EventName,
    IReadOnlyList<IEventValueDefinition<bool>> Conditions,
    IReadOnlyList<EventParameter> Parameters
);

/// <summary>An event that also takes an argument when it is logged. The binder turns the argument into named parameters.</summary>
public sealed record EventLogDefinition<T>(EventLogDefinition Definition, Action<EventArguments, T> Binder);

/// <summary>One named value of an event, in the form in which it is sent.</summary>
public sealed record EventParameter(string Name, bool IsOptional, IEventValueDefinition<object?> Value);

/// <summary>Collects the parameters of one logged event, as text unless they are set raw.</summary>
public sealed class EventArguments
{
    internal List<EventParameter> Arguments { get; } = [];

    public void SetValue<T>(string name, T value) => SetRawValue(name, Text(value));

    public void SetRawValue<T>(string name, T value) =>
        Arguments.Add(new(name, IsOptional: false, new ImmediateEventValueDefinition<object?>(value)));

    internal static string Text<T>(T value) =>
        value switch
        {
            float number => number.ToString("G7", CultureInfo.InvariantCulture),
            IFormattable formattable => formattable.ToString(null, CultureInfo.InvariantCulture),
            _ => value?.ToString() ?? "",
        };
}

/// <summary>Fluent builder for an event's declaration. The item name tells apart events that share an event name, such as "select_content".</summary>
public sealed class EventLogDefinitionBuilder(string eventName, string itemNameKey = "", string itemName = "")
{
    private readonly List<IEventValueDefinition<bool>> _conditions = [];
    private readonly List<EventParameter> _parameters = string.IsNullOrEmpty(itemNameKey)
        ? []
        : [new(itemNameKey, IsOptional: false, new ImmediateEventValueDefinition<object?>(itemName))];

    /// <summary>The event is sent only while this is true.</summary>
    public EventLogDefinitionBuilder If(IEventValueDefinition<bool> condition)
    {
        _conditions.Add(condition);
        return this;
    }

    /// <summary>Without this value the event is not sent.</summary>
    public EventLogDefinitionBuilder Must<T>(string name, IEventValueDefinition<T> value) => MustUseRawValue(name, value.Select(EventArguments.Text));

    public EventLogDefinitionBuilder Optional<T>(string name, IEventValueDefinition<T> value) =>
        OptionalUseRawValue(name, value.Select(EventArguments.Text));

    /// <summary>Numbers and booleans are sent as such, not as text.</summary>
    public EventLogDefinitionBuilder MustUseRawValue<T>(string name, IEventValueDefinition<T> value) => Add(name, isOptional: false, value);

    public EventLogDefinitionBuilder OptionalUseRawValue<T>(string name, IEventValueDefinition<T> value) => Add(name, isOptional: true, value);

    public EventLogDefinition Build() => new(eventName, [.. _conditions], [.. _parameters]);

    public EventLogDefinition<T> Build<T>(Action<EventArguments, T> binder) => new(Build(), binder);

    /// <summary>For an event that takes a single argument, sent as text under this name.</summary>
    public EventLogDefinition<T> Build<T>(string argumentName) => Build<T>((arguments, value) => arguments.SetValue(argumentName, value));

    private EventLogDefinitionBuilder Add<T>(string name, bool isOptional, IEventValueDefinition<T> definition)
    {
        _parameters.Add(new(name, isOptional, definition.Select(static value => (object?)value)));
        return this;
    }
}

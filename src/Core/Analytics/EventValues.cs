namespace Tesmira.Core;

/// <summary>Says where a value of an event comes from, and whether it is there when the event is made.</summary>
public interface IEventValueDefinition<T>
{
    bool TryGetValue(IMetricsContextGetter context, out T? value);
}

/// <summary>A value of the context by its name. One that nobody wrote is there too, as the type's default.</summary>
public sealed class MetricsValueDefinition<T>(string name) : IEventValueDefinition<T>
{
    public string Name => name;

    public bool TryGetValue(IMetricsContextGetter context, out T? value)
    {
        context.TryGetValue(name, out value);
        return true;
    }
}

/// <summary>Values made from others each time an event is.</summary>
public static class EventValueDefinitionExtensions
{
    private delegate bool Reader<T>(IMetricsContextGetter context, out T? value);

    public static IEventValueDefinition<TOutput> Select<TInput, TOutput>(this IEventValueDefinition<TInput> input, Func<TInput?, TOutput> selector) =>
        new Computed<TOutput>(
            (IMetricsContextGetter context, out TOutput? value) =>
            {
                var there = input.TryGetValue(context, out var original);
                value = there ? selector(original) : default;
                return there;
            }
        );

    /// <summary>There only when the value passes.</summary>
    public static IEventValueDefinition<T> Where<T>(this IEventValueDefinition<T> input, Func<T?, bool> predicate) =>
        new Computed<T>((IMetricsContextGetter context, out T? value) => input.TryGetValue(context, out value) && predicate(value));

    public static IEventValueDefinition<int> NotZero(this IEventValueDefinition<int> input) => input.Where(static value => value != 0);

    public static IEventValueDefinition<string> NotNullOrEmpty(this IEventValueDefinition<string> input) =>
        input.Where(static value => !string.IsNullOrEmpty(value));

    private sealed class Computed<T>(Reader<T> read) : IEventValueDefinition<T>
    {
        public bool TryGetValue(IMetricsContextGetter context, out T? value) => read(context, out value);
    }
}

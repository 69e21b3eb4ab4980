/*
 * Defines where an event's values come from and how to derive new ones without reading anything
 * yet. The three sources read the context by name, call a function stored there, or return a
 * constant. The extension methods wrap their inputs in Computed, whose delegate runs only when
 * TryGetValue is called, so a chain is read from its last operator back to its sources. False
 * means missing and passes up the chain, unless Or finds a value in its fallback.
 */
namespace Tesmira.Core;

/// <summary>The source of an event's parameter, which may have no value when the event is logged.</summary>
public interface IEventValueDefinition<T>
{
    /// <summary>
    /// On false the value must be ignored: Where, for one, can leave the rejected value in it.
    /// </summary>
    bool TryGetValue(MetricsContext context, out T? value);
}

/// <summary>Reads a value from the context by name. One that was never written reads as the type's default, not as missing.</summary>
public sealed class MetricsValueDefinition<T>(string name) : IEventValueDefinition<T>
{
    public string Name => name;

    public bool TryGetValue(MetricsContext context, out T? value)
    {
        // The result is ignored, so an unset int can't be told from a stored 0; NotZero turns both
        // into missing.
        context.TryGetValue(name, out value);
        return true;
    }
}

/// <summary>A function of the context, called each time an event needs its value.</summary>
public sealed class FuncMetricsEventValueDefinition<T>(string name) : IEventValueDefinition<T>
{
    public string Name => name;

    public bool TryGetValue(MetricsContext context, out T? value)
    {
        // A missing or null function gives the default, which is 0 for a float, and still counts
        // as a value.
        value = context.TryGetValue<Func<T>>(name, out var measure) && measure is not null ? measure() : default;
        return true;
    }
}

public sealed class ImmediateEventValueDefinition<T>(T constant) : IEventValueDefinition<T>
{
    public bool TryGetValue(MetricsContext context, out T? value)
    {
        value = constant;
        return true;
    }
}

/// <summary>Operators that derive values from others, each time an event is logged.</summary>
public static class EventValueDefinitionExtensions
{
    /// <summary>
    /// Func can't have an out parameter, so Computed needs a delegate type of its own.
    /// </summary>
    private delegate bool Reader<T>(MetricsContext context, out T? value);

    public static IEventValueDefinition<TOutput> Select<TInput, TOutput>(this IEventValueDefinition<TInput> input, Func<TInput?, TOutput> selector) =>
        new Computed<TOutput>(
            (MetricsContext context, out TOutput? value) =>
            {
                var hasValue = input.TryGetValue(context, out var original);
                // The selector isn't run on a missing value, but a present one may still be null,
                // and the selector has to cope with that.
                value = hasValue ? selector(original) : default;
                return hasValue;
            }
        );

    /// <summary>Missing if the predicate rejects the value.</summary>
    public static IEventValueDefinition<T> Where<T>(this IEventValueDefinition<T> input, Func<T?, bool> predicate) =>
        new Computed<T>((MetricsContext context, out T? value) => input.TryGetValue(context, out value) && predicate(value));

    /// <summary>Missing if any input is; the inputs after a missing one aren't read.</summary>
    public static IEventValueDefinition<TOutput> CombineLatest<T1, T2, TOutput>(
        this IEventValueDefinition<T1> first,
        IEventValueDefinition<T2> second,
        Func<T1?, T2?, TOutput> selector
    ) =>
        new Computed<TOutput>(
            (MetricsContext context, out TOutput? value) =>
            {
                // An out parameter has to be set before the early return.
                value = default;
                if (!first.TryGetValue(context, out var one) || !second.TryGetValue(context, out var other))
                    return false;
                value = selector(one, other);
                return true;
            }
        );

    /// <summary>
    /// Built from the two-input version through a tuple, so reading goes first, second, third and
    /// stops at a missing one.
    /// </summary>
    public static IEventValueDefinition<TOutput> CombineLatest<T1, T2, T3, TOutput>(
        this IEventValueDefinition<T1> first,
        IEventValueDefinition<T2> second,
        IEventValueDefinition<T3> third,
        Func<T1?, T2?, T3?, TOutput> selector
    ) => first.CombineLatest(second, static (a, b) => (a, b)).CombineLatest(third, (pair, c) => selector(pair.a, pair.b, c));

    public static IEventValueDefinition<TOutput> CombineLatest<T1, T2, T3, T4, TOutput>(
        this IEventValueDefinition<T1> first,
        IEventValueDefinition<T2> second,
        IEventValueDefinition<T3> third,
        IEventValueDefinition<T4> fourth,
        Func<T1?, T2?, T3?, T4?, TOutput> selector
    ) =>
        first.CombineLatest(second, third, static (a, b, c) => (a, b, c)).CombineLatest(fourth, (three, d) => selector(three.a, three.b, three.c, d));

    /// <summary>
    /// The fallback is read only if the input is missing, and it overwrites what a rejecting Where
    /// left in value.
    /// </summary>
    public static IEventValueDefinition<T> Or<T>(this IEventValueDefinition<T> input, IEventValueDefinition<T> fallback) =>
        new Computed<T>((MetricsContext context, out T? value) => input.TryGetValue(context, out value) || fallback.TryGetValue(context, out value));

    /// <summary>
    /// The result is never missing: a 0 that goes through NotZero and then OrValue(5) comes out as
    /// 5.
    /// </summary>
    public static IEventValueDefinition<T> OrValue<T>(this IEventValueDefinition<T> input, T fallback) =>
        input.Or(new ImmediateEventValueDefinition<T>(fallback));

    public static IEventValueDefinition<T> NotNull<T>(this IEventValueDefinition<T> input) => input.Where(static value => value is not null);

    public static IEventValueDefinition<bool> NotFalse(this IEventValueDefinition<bool> input) => input.Where(static value => value);

    /// <summary>
    /// NaN differs from 0 and so passes.
    /// </summary>
    public static IEventValueDefinition<float> NotZero(this IEventValueDefinition<float> input) => input.Where(static value => value != 0);

    public static IEventValueDefinition<int> NotZero(this IEventValueDefinition<int> input) => input.Where(static value => value != 0);

    public static IEventValueDefinition<string> NotNullOrEmpty(this IEventValueDefinition<string> input) =>
        input.Where(static value => !string.IsNullOrEmpty(value));

    /// <summary>
    /// Nothing is cached: each read runs the delegate again, and with it the inputs that it reads.
    /// </summary>
    private sealed class Computed<T>(Reader<T> read) : IEventValueDefinition<T>
    {
        public bool TryGetValue(MetricsContext context, out T? value) => read(context, out value);
    }
}

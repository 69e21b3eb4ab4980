/*
 * Finds what can be opened on its own by searching this assembly for static methods marked with
 * PieceAttribute. FindAll has Make turn each mark into one piece, or into one for each item of the
 * property that the mark names. The method itself runs when OpenAsync is called with a bench.
 */
using System.Reflection;

namespace Tesmira.Workshop;

/// <summary>A part of the program that can be opened on its own.</summary>
/// <param name="Name">Such as "Gifts/Cake falls".</param>
internal sealed record Piece(string Name, Func<Bench, Task> OpenAsync)
{
    private const BindingFlags Static = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic;

    /// <inheritdoc cref="PieceAttribute.NeedsNewUser"/>
    public bool NeedsNewUser { get; private init; }

    /// <inheritdoc cref="PieceAttribute.Window"/>
    public WindowType Window { get; init; }

    public string Group => Name.Split('/')[0];

    /// <summary>
    /// Skips the group and its slash, so "Gifts/Cake falls" gives "Cake falls". The name must have
    /// a slash, or the range throws.
    /// </summary>
    public string Title => Name[(Group.Length + 1)..];

    /// <summary>Every piece by name, journeys last.</summary>
    public static IReadOnlyList<Piece> FindAll() =>
        [
            .. from type in typeof(Piece).Assembly.GetTypes()
            from method in type.GetMethods(Static)
            from mark in method.GetCustomAttributes<PieceAttribute>()
            from piece in Make(method, mark)
            orderby piece.NeedsNewUser, piece.Name
            select piece,
        ];

    /// <summary>Whether every word occurs in the name.</summary>
    public bool Matches(string words) =>
        words.Split(' ', StringSplitOptions.RemoveEmptyEntries).All(word => Name.Contains(word, StringComparison.OrdinalIgnoreCase));

    private static IEnumerable<Piece> Make(MethodInfo method, PieceAttribute mark)
    {
        if (mark.Each is null)
            return [new Piece(mark.Name, bench => InvokeAsync(method, bench)) { NeedsNewUser = mark.NeedsNewUser, Window = mark.Window }];
        // Read while the list is built. The items must be of a reference type, as a sequence of
        // int, for example, fails this cast.
        var things = (IEnumerable<object>)method.DeclaringType!.GetProperty(mark.Each, Static)!.GetValue(null)!;
        return things.Select(thing => new Piece(mark.Name.Replace("*", thing.ToString()), bench => InvokeAsync(method, bench, thing))
        {
            NeedsNewUser = mark.NeedsNewUser,
        });
    }

    /// <summary>
    /// An exception from the method arrives as it is, without a TargetInvocationException around
    /// it. A method that returns no task counts as completed once it returns.
    /// </summary>
    private static Task InvokeAsync(MethodInfo method, params object[] arguments) =>
        method.Invoke(null, BindingFlags.DoNotWrapExceptions, null, arguments, null) as Task ?? Task.CompletedTask;
}

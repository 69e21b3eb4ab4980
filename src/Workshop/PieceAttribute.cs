namespace Tesmira.Workshop;

/// <summary>
/// Makes a static method a piece: it receives the <see cref="Bench"/>, on which it opens what is to be seen and adds steps and knobs. The part of
/// the name before the slash is the piece's group.
/// </summary>
/// <example><code>
/// [Piece("Windows/Settings")]
/// static Task Settings(Bench bench) => bench.OpenAsync(WindowType.Settings);
/// </code></example>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
internal sealed class PieceAttribute(string name) : Attribute
{
    public string Name => name;

    /// <summary>
    /// A static property of the same class that returns a list. The method then makes a piece for each item, whose text replaces the star in
    /// the name, and receives the item as its second argument.
    /// </summary>
    public string? Each { get; init; }

    /// <summary>Whether it needs what only a new user sees, such as the question for the microphone.</summary>
    public bool NeedsNewUser { get; init; }

    /// <summary>The piece is ready when this window is open.</summary>
    public WindowType Window { get; init; }
}

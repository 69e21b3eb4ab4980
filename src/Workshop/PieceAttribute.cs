namespace Tesmira.Workshop;

/// <summary>
/// Makes a static method a piece: it gets the <see cref="Bench"/>, on which it opens what is to be seen, and adds steps and knobs. The word before
/// the slash is its group.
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
    /// A static property of the same class that returns many things. The method then makes a piece for each, named after it in place of the
    /// star, and takes it as its second parameter.
    /// </summary>
    public string? Each { get; init; }

    /// <summary>Whether it needs what only a new user has, such as the question for the microphone.</summary>
    public bool NeedsNewUser { get; init; }

    /// <summary>It is ready when this window is open.</summary>
    public WindowType Window { get; init; }
}

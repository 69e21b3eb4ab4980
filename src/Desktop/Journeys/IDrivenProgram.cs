namespace Tesmira.Desktop;

/// <summary>One user's program in a journey. <c>Dispose</c> kills it, as a power cut would.</summary>
internal interface IDrivenProgram : IDisposable
{
    /// <summary>Runs a step. Returns why it failed, or null on success.</summary>
    Task<string?> TryAsync(string step);

    /// <summary>Closes the program normally. Returns what went wrong, or null on success.</summary>
    Task<string?> QuitAsync();

    /// <summary>Runs a step that must end the program. Returns what went wrong, or null on success.</summary>
    Task<string?> QuitByAsync(string step);
}

/// <param name="arguments">The arguments of the command line.</param>
/// <param name="errorLogged">Called for each error in the program's log.</param>
internal delegate IDrivenProgram StartProgram(IReadOnlyList<string> arguments, Action<string> errorLogged);

namespace Tesmira.Desktop;

/// <summary>One user's program in a journey. Disposed of, it ends as by a power cut.</summary>
internal interface IDrivenProgram : IDisposable
{
    /// <summary>Completes when the step is over, with why it failed or with null.</summary>
    Task<string?> TryAsync(string step);

    /// <summary>Lets the program end in order; completes with what went wrong or with null.</summary>
    Task<string?> QuitAsync();

    /// <summary>The same for a step after which the program must end by itself.</summary>
    Task<string?> QuitByAsync(string step);
}

/// <param name="arguments">Those of the command line.</param>
/// <param name="errorLogged">Hears the errors in the program's log.</param>
internal delegate IDrivenProgram StartProgram(IReadOnlyList<string> arguments, Action<string> errorLogged);

namespace Tesmira.Workshop;

/// <summary>One line of the table: what a piece calls, and how that call fails.</summary>
/// <param name="Place">The stop on the way to the piece after which calls count as its own; 0 is Home.</param>
/// <param name="Kind">"lost" is a single request without a response. The others are values of the servers' commands "fault" and "once".</param>
internal sealed record Fault(Piece Piece, int Place, Call Call, string Kind)
{
    public string FileName =>
        string.Join(' ', ToString().Split([.. Path.GetInvalidFileNameChars(), '*', ' '], StringSplitOptions.RemoveEmptyEntries));

    /// <summary>The response comes when the user has already left.</summary>
    public bool IsLate => Kind == "late";

    /// <summary>A server that is broken stays so until the user has left. A lost answer is lost once.</summary>
    public bool IsPermanent => Kind is "silent" or "500";

    /// <summary>
    /// Every fifth is tried in each run: always the same, whatever else the piece calls, and in which order. Else a fault would show in one run of
    /// many.
    /// </summary>
    public bool IsChosen => (uint)((NameHash)$"{Piece.Name} {Call.Name} {Kind}").Value % 5 == 0;

    /// <summary>For the servers' commands.</summary>
    public string CommandArgument => $"{Call.Path}={(Kind == "lost" ? "silent" : Kind)}";

    /// <summary>All the ways in which such a call can fail.</summary>
    public static IReadOnlyList<string> KindsFor(Call call) => call.IsSocket ? ["lost", "silent", "500"] : ["lost", "silent", "500", "late"];

    public override string ToString() => $"{Piece.Name, -24} {Call.Name, -60} {Kind, -6}";
}

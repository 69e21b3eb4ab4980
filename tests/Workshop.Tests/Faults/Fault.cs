namespace Tesmira.Workshop;

/// <summary>One line of the table: what a piece calls, and how that call fails.</summary>
/// <param name="Place">Where on the way the piece begins to be more than the way to it.</param>
/// <param name="Kind">As the servers' commands "fault" and "once" take it.</param>
internal sealed record Fault(Piece Piece, int Place, Call Call, string Kind)
{
    public string FileName =>
        string.Join(' ', ToString().Split([.. Path.GetInvalidFileNameChars(), '*', ' '], StringSplitOptions.RemoveEmptyEntries));

    /// <summary>The answer comes when the user is elsewhere.</summary>
    public bool IsLate => Kind == "late";

    /// <summary>A server that is broken stays so until the user has left. A lost answer is lost once.</summary>
    public bool GoesOn => Kind == "500";

    /// <summary>Never answered, refused each time, and answered when the user has already left.</summary>
    public static IReadOnlyList<string> KindsFor(Call call) => call.IsSocket ? ["silent", "500"] : ["silent", "500", "late"];

    public override string ToString() => $"{Piece.Name, -24} {Call.Name, -60} {Kind, -6}";
}

namespace Tesmira.Workshop;

/// <summary>The slots of all programs in this process.</summary>
internal static class WorkshopSlots
{
    /// <summary>Many: programs that meet mostly wait for each other, for the servers and for their turn to draw. A party has four.</summary>
    private static readonly int MaxPrograms = Math.Max(4, Environment.ProcessorCount);

    private static readonly ProgramSlots Meetings = new(MaxPrograms);

    /// <summary>A program whose clock hurries keeps a processor busy, and its servers another.</summary>
    private static readonly ProgramSlots Journeys = new(Half);

    private static readonly ProgramSlots Pieces = new(Half);

    private static int Half => Math.Max(1, Environment.ProcessorCount / 2);

    /// <summary>Completes when the programs of all users may run, until it is disposed.</summary>
    public static Task<IDisposable> TakeForMeetingAsync(int users, int steps) => Meetings.TakeAsync(Math.Min(users, MaxPrograms), steps);

    public static Task<IDisposable> TakeForJourneyAsync(int steps) => Journeys.TakeAsync(1, steps);

    /// <summary>Completes when one program may try a piece, until it is disposed.</summary>
    /// <param name="turn">Lower ones go first.</param>
    public static Task<IDisposable> TakeForPieceAsync(int turn) => Pieces.TakeAsync(1, -turn);
}

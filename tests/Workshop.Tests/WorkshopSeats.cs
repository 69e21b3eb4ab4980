namespace Tesmira.Workshop;

/// <summary>The seats of all programs in this process.</summary>
internal static class WorkshopSeats
{
    /// <summary>Many: programs that meet mostly wait for each other, for the servers and for their turn to draw. A party has four.</summary>
    private static readonly int MostTogether = Math.Max(4, Environment.ProcessorCount);

    private static readonly Seats Meetings = new(MostTogether);

    /// <summary>A program whose clock hurries keeps a processor busy, and its servers another.</summary>
    private static readonly Seats Journeys = new(Half);

    private static readonly Seats Pieces = new(Half);

    private static int Half => Math.Max(1, Environment.ProcessorCount / 2);

    /// <summary>Completes when the programs of all users may run, until it is disposed.</summary>
    public static Task<IDisposable> TakeForMeetingAsync(int users, int steps) => Meetings.TakeAsync(Math.Min(users, MostTogether), steps);

    public static Task<IDisposable> TakeForJourneyAsync(int steps) => Journeys.TakeAsync(1, steps);

    /// <summary>Completes when one program may try a piece, until it is disposed.</summary>
    /// <param name="turn">Lower ones go first.</param>
    public static Task<IDisposable> TakeForPieceAsync(int turn) => Pieces.TakeAsync(1, -turn);
}

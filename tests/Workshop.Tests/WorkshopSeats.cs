namespace Tesmira.Workshop;

/// <summary>The seats of all programs in this process.</summary>
internal static class WorkshopSeats
{
    /// <summary>More than there are processors: programs mostly wait for each other, for the servers and for their turn to draw.</summary>
    private static readonly Seats Journeys = new(ForJourneys * 3 / 2);

    private static readonly Seats Pieces = new(Math.Max(1, Environment.ProcessorCount / 2));

    /// <summary>No journey may ask for more.</summary>
    public static int ForJourneys => Environment.ProcessorCount;

    public static Task<IDisposable> TakeForJourneyAsync(int seats, int steps) => Journeys.TakeAsync(seats, steps);

    /// <summary>Completes when one program may try a piece, until it is disposed.</summary>
    /// <param name="turn">Lower ones go first.</param>
    public static Task<IDisposable> TakeForPieceAsync(int turn) => Pieces.TakeAsync(1, -turn);
}

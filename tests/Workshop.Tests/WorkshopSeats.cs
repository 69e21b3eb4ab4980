namespace Tesmira.Workshop;

/// <summary>The seats of all programs in this process. Pieces and faults keep some for as long as any of them waits; then journeys get these, too.</summary>
internal static class WorkshopSeats
{
    private static readonly int ForPieces = Math.Max(1, Environment.ProcessorCount / 2);

    private static readonly Seats All = new(ForJourneys + ForPieces);
    private static readonly PriorityQueue<TaskCompletionSource<IDisposable>, (int Turn, int Arrival)> WaitingPieces = new();
    private static int _piecesSoFar;
    private static int _piecesSeated;

    /// <summary>No journey may ask for more.</summary>
    public static int ForJourneys => Environment.ProcessorCount;

    public static Task<IDisposable> TakeForJourneyAsync(int seats, int steps) => All.TakeAsync(seats, steps);

    /// <summary>Completes when one program may try a piece, until it is disposed.</summary>
    /// <param name="turn">Lower ones go first.</param>
    public static async Task<IDisposable> TakeForPieceAsync(int turn)
    {
        var seat = await (FindSeat(turn) ?? All.TakeAsync(1, 0, isFirst: true));
        return R3.Disposable.Create(() => Leave(seat));
    }

    /// <summary>The seat that another piece will leave, or null while a further one may be taken.</summary>
    private static Task<IDisposable>? FindSeat(int turn)
    {
        lock (WaitingPieces)
        {
            if (_piecesSeated < ForPieces)
            {
                _piecesSeated++;
                return null;
            }
            var called = new TaskCompletionSource<IDisposable>(TaskCreationOptions.RunContinuationsAsynchronously);
            _piecesSoFar++;
            WaitingPieces.Enqueue(called, (turn, _piecesSoFar));
            return called.Task;
        }
    }

    private static void Leave(IDisposable seat)
    {
        lock (WaitingPieces)
        {
            if (WaitingPieces.TryDequeue(out var next, out _))
            {
                next.SetResult(seat);
                return;
            }
            _piecesSeated--;
        }
        seat.Dispose();
    }
}

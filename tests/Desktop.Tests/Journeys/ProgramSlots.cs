/// <summary>
/// Lets journeys begin as soon as the machine has room for their programs. Those with the most programs go first, and of these the longest. So the
/// slots that a journey frees are enough for the next, and no long journey is left to run alone at the end.
/// </summary>
internal sealed class ProgramSlots(int free)
{
    /// <summary>All journeys ask for slots at the same moment. After this time all have asked, and the order can be decided.</summary>
    private static readonly TimeSpan TimeToCollect = TimeSpan.FromSeconds(1);

    private readonly List<SlotRequest> _waiting = [];
    private int _free = free;

    /// <summary>Completes when so many programs may run, and keeps their slots until it is disposed.</summary>
    /// <param name="programs">How many slots.</param>
    /// <param name="steps">How long it will take, about.</param>
    public async Task<IDisposable> TakeAsync(int programs, int steps)
    {
        var request = new SlotRequest(programs, steps);
        lock (_waiting)
            _waiting.Add(request);
        await Task.Delay(TimeToCollect);
        StartNext(0);
        await request.Turn.Task;
        return R3.Disposable.Create(() => StartNext(programs));
    }

    private void StartNext(int freed)
    {
        lock (_waiting)
        {
            _free += freed;
            foreach (var request in _waiting.OrderByDescending(request => (request.Programs, request.Steps)).ToList())
                if (request.Programs <= _free)
                {
                    _free -= request.Programs;
                    _waiting.Remove(request);
                    request.Turn.SetResult();
                }
        }
    }

    private sealed record SlotRequest(int Programs, int Steps)
    {
        public TaskCompletionSource Turn { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);
    }
}

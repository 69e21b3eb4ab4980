/// <summary>
/// Lets journeys begin as the machine has room for their programs. Parties go first, then the longest of the others: so the seats that one leaves
/// are enough for the next, and none ends alone.
/// </summary>
internal sealed class Seats(int free)
{
    /// <summary>All journeys ask for seats at the same moment. After this time all have asked, and the order can be decided.</summary>
    private static readonly TimeSpan Gathering = TimeSpan.FromSeconds(1);

    private readonly List<Guest> _waiting = [];
    private int _free = free;

    /// <summary>Completes when so many programs may run, and keeps their seats until it is disposed.</summary>
    /// <param name="programs">How many seats.</param>
    /// <param name="steps">How long it will take, about.</param>
    public async Task<IDisposable> TakeAsync(int programs, int steps)
    {
        var guest = new Guest(programs, steps);
        lock (_waiting)
            _waiting.Add(guest);
        await Task.Delay(Gathering);
        Seat(0);
        await guest.Turn.Task;
        return R3.Disposable.Create(() => Seat(programs));
    }

    private void Seat(int left)
    {
        lock (_waiting)
        {
            _free += left;
            foreach (var guest in _waiting.OrderByDescending(guest => (guest.Programs, guest.Steps)).ToList())
                if (guest.Programs <= _free)
                {
                    _free -= guest.Programs;
                    _waiting.Remove(guest);
                    guest.Turn.SetResult();
                }
        }
    }

    private sealed record Guest(int Programs, int Steps)
    {
        public TaskCompletionSource Turn { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);
    }
}

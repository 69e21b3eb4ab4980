/*
 * Answers connecting, match requests and closing with made-up messages. All replies pass through
 * NextFrameAsync, so a caller's own call returns before its answer comes. The token source
 * represents the connection, and without one nothing is delivered.
 */
namespace Tesmira.Features;

/// <summary>Stands in for the relay when a world runs alone: it accepts the connection and grants a match, each a frame later.</summary>
public sealed class OfflineMultiGameRepository : IMultiGameRepository
{
    private readonly Subject<MultiGameMessage> _received = new();
    private readonly Subject<bool> _closed = new();
    private CancellationTokenSource? _connection;

    /// <summary>
    /// Success is reported by the SystemConnectionResult message instead.
    /// </summary>
    public Observable<Unit> OnCompleteConnect => Observable.Never<Unit>();
    public Observable<bool> OnCompleteClose => _closed;
    public Observable<MultiGameMessage> ReceiveMessage => _received;
    public bool CanSend => _connection is not null;

    public void Connect(string url)
    {
        CancellationTokenSourceHelper.Recreate(ref _connection);
        Deliver(MultiGameMessageType.SystemConnectionResult, new(ConnectionResult: new(0, "")));
    }

    public void SendMessage(object message)
    {
        // Other messages are dropped without an answer.
        if (message is MultiGameMessage { Type: MultiGameMessageType.SystemMatchRequest, System.MatchRequest: { } request })
            Deliver(MultiGameMessageType.SystemMatchUpdate, new(MatchUpdate: new("1", "", new(request.Owner, true), [])));
    }

    public void Close() =>
        NextFrameAsync(() =>
            {
                // Released before the notice, so receivers already find CanSend false.
                CancellationTokenSourceHelper.SafeRelease(ref _connection);
                _closed.OnNext(true);
            })
            .Forget();

    private void Deliver(string type, SystemMessage system) => NextFrameAsync(() => _received.OnNext(new(0, type, system))).Forget();

    private async Task NextFrameAsync(Action step)
    {
        if (_connection is null)
            return;
        await App.Frame.Next(_connection.Token);
        step();
    }
}

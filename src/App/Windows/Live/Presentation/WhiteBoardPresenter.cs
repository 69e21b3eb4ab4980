namespace Tesmira.Features;

/// <summary>Sends what the owner writes on the whiteboard and the board's position, and shows both to viewers.</summary>
public sealed class WhiteBoardPresenter(
    LiveWhiteBoardService service,
    LiveService liveService,
    SarnetMotionSyncService stream,
    INativeInterfaceOutput nativeInterfaceOutput,
    RoomWhiteBoardService roomBoards
)
{
    private static readonly TimeSpan DragInterval = TimeSpan.FromSeconds(0.1);

    /// <summary>From one world to another, and after a game to the room, the live is in the studio for a moment.</summary>
    private static readonly TimeSpan TimeToArrive = TimeSpan.FromSeconds(0.5);

    private LiveWhiteBoardView _view = null!;
    private ReceivedWhiteBoardView _received = null!;

    /// <summary>The boards in the room also show that of a closed one. A viewer's own board is always empty, as is what an owner receives.</summary>
    private string Text => _view.MessageAvailable ? _view.InputField.Text : _received.InputField.Text;

    /// <param name="view">For the live's owner.</param>
    /// <param name="received">For viewers.</param>
    /// <param name="cancellationToken">Ends with the window.</param>
    public void Initialize(LiveWhiteBoardView view, ReceivedWhiteBoardView received, CancellationToken cancellationToken)
    {
        _view = view;
        _received = received;
        roomBoards.Clear();
        service.StartSyncLiveWhiteBoard();
        service.StartRestoreWhiteBoard(liveService.MediaId.Value);
        if (service.RestoredWhiteBoardValue.CurrentValue is { } restored)
        {
            // Also a closed board opens for a moment, to know its first position before it gets the stored one.
            view.Owner.Active = true;
            view.SetMessageSender(restored);
            view.Owner.Active = service.IsSenderVisible;
            roomBoards.UpdateText(view.InputField.Text);
            Send();
        }

        roomBoards.Write = stream.IsViewer ? null : Write;
        Disposable
            .Combine(
                Disposable.Create(() => roomBoards.Write = null),
                view.InputField.Changed.Subscribe(OnTyped),
                App.Frame.Watch(() => view.Place).Skip(1).Where(_ => service.IsSenderVisible).ThrottleFirstLast(DragInterval).Subscribe(_ => Send()),
                service.OnLiveWhiteBoardMessage.DebouncedByFrame().Subscribe(Receive),
                roomBoards.OnReset.Subscribe(_ => roomBoards.UpdateText(Text)),
                view.CloseButton.Clicked.Subscribe(_ => ToggleWhiteBoard()),
                // A game has its cards where the board would be. Its owner and all viewers miss it alike, and get it back afterwards.
                liveService.PlayingLiveGame.Subscribe(game => view.Owner.Parent!.Active = game is not { HasCards: true }),
                liveService
                    .PlayingLiveGame.Debounce(TimeToArrive)
                    .Where(static game => game is not { HasCards: true })
                    .Select(_ => liveService.PlayingLiveGameId)
                    .DistinctUntilChanged()
                    .Pairwise()
                    .Subscribe(way => view.ChangePlace(way.Previous, way.Current)),
                liveService
                    .PlayingLiveGame.Select(_ => liveService.PlayingLiveGameId)
                    .DistinctUntilChanged()
                    .Skip(1)
                    .Where(gameId => gameId != 0 && view.Owner.Active && !view.MessageAvailable)
                    .Subscribe(_ => ToggleWhiteBoard()) // an empty board would only cover the game
            )
            .RegisterTo(cancellationToken);
    }

    public void ToggleWhiteBoard()
    {
        service.IsSenderVisible = _view.ToggleWhiteBoard();
        if (_view.MessageAvailable && liveService.OnAirMedia is { } media)
            nativeInterfaceOutput.SendEvent(
                NativeEventUserEventLog.MakeSelectContentLiveWhiteBoardButton(media.MediaId, _view.InputField.Text.Length)
            );
        Send();
    }

    private void Write()
    {
        if (_view.Owner.Active)
            App.Frame.Post(_view.InputField.GoOn);
        else
            ToggleWhiteBoard();
    }

    private void OnTyped(string text)
    {
        _view.Resize();
        roomBoards.UpdateText(text);
        service.SendLiveWhiteBoard(_view.Message, clearStoredMessage: true);
        if (text == "")
            service.CloseBoard(clearStoredMessage: false);
        if (liveService.OnAirMedia is { } media)
            nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentLiveWhiteBoardSubmit(media.MediaId, text.Length));
    }

    private void Send()
    {
        if (service.IsSenderVisible && _view.MessageAvailable)
            service.SendLiveWhiteBoard(_view.Message, clearStoredMessage: true);
        else
            service.CloseBoard(clearStoredMessage: false);
    }

    private void Receive(LiveWhiteBoardMessage? message)
    {
        if (message is { HideMessage: false })
            _received.SetMessageReceiver(message);
        else
            _received.HideMessage();
        if (message is not null)
            roomBoards.UpdateText(message.Mes);
    }
}

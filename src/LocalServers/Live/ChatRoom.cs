namespace Tesmira.LocalServers;

/// <summary>The talk around one live: who listens, what was said last, and who may no longer speak.</summary>
internal sealed class ChatRoom(Texts texts)
{
    private const int MostKept = 50;
    private readonly Lock _lock = new();
    private readonly List<ChatFrame> _latest = [];
    private readonly List<(User User, LiveSocket Socket)> _listeners = [];
    private readonly HashSet<string> _silenced = [];
    private readonly HashSet<(ChatKind, string)> _toldOnce = [];

    /// <summary>Tells somebody what was said last, and from now on everything.</summary>
    public void Join(User user, LiveSocket socket)
    {
        lock (_lock)
        {
            foreach (var frame in _latest)
                socket.Send(frame.For(user, texts, again: true));
            _listeners.Add((user, socket));
        }
    }

    public void Leave(User user, LiveSocket socket)
    {
        lock (_lock)
            _listeners.Remove((user, socket));
    }

    public void Tell(ChatFrame frame)
    {
        lock (_lock)
        {
            if (frame.Lasts)
                _latest.Add(frame);
            if (_latest.Count > MostKept)
                _latest.RemoveAt(0);
            foreach (var (user, socket) in _listeners)
                socket.Send(frame.For(user, texts, again: false));
        }
    }

    /// <summary>For what is news only the first time that somebody does it.</summary>
    public void TellOnce(ChatFrame frame)
    {
        lock (_lock)
            if (_toldOnce.Add((frame.Kind, frame.Sender.Id)))
                Tell(frame);
    }

    public bool IsSilenced(User user)
    {
        lock (_lock)
            return _silenced.Contains(user.Id);
    }

    /// <summary>Takes a viewer's comment away, also for those who come later.</summary>
    public void Hide(ChatFrame order) => Hide(order, comment => comment.Id == order.TargetComment);

    /// <summary>Lets somebody no longer speak, and takes away what they said.</summary>
    public void Silence(ChatFrame order)
    {
        lock (_lock)
        {
            _silenced.Add(order.TargetUser);
            Hide(order, comment => comment.Sender.Id == order.TargetUser);
        }
    }

    public void Unsilence(ChatFrame order)
    {
        lock (_lock)
        {
            _silenced.Remove(order.TargetUser);
            Tell(order);
        }
    }

    private void Hide(ChatFrame order, Func<ChatFrame, bool> isMeant)
    {
        lock (_lock)
        {
            for (var i = 0; i < _latest.Count; i++)
                if (_latest[i].Kind == ChatKind.Viewer && isMeant(_latest[i]))
                    _latest[i] = _latest[i] with { Content = "", Notice = order.Notice };
            Tell(order);
        }
    }
}

using System.Collections.Concurrent;

namespace Tesmira.LocalServers;

/// <summary>The chats of the lives on air. A room is removed when its live ends.</summary>
internal sealed class ChatRooms(Lives lives, Texts texts)
{
    private readonly ConcurrentDictionary<int, ChatRoom> _rooms = [];

    public ChatRoom Of(Live live)
    {
        if (_rooms.TryGetValue(live.Id, out var room))
            return room;
        room = _rooms.GetOrAdd(live.Id, new ChatRoom(texts));
        lives.EndOf(live.Id).Register(() => _rooms.TryRemove(live.Id, out _));
        return room;
    }
}

/// <summary>The chat of one live: its listeners and its latest comments.</summary>
internal sealed class ChatRoom(Texts texts)
{
    private const int MaxKept = 50;
    private readonly Lock _lock = new();
    private readonly List<ChatFrame> _latest = [];
    private readonly List<LiveSocket> _listeners = [];
    private readonly HashSet<(ChatKind, string, string)> _sentOnce = [];

    /// <summary>Sends a listener the latest comments and the bans that still apply, and from now on every frame.</summary>
    public void Join(LiveSocket listener, IEnumerable<ChatFrame> bans)
    {
        lock (_lock)
        {
            foreach (var frame in bans.Concat(_latest))
                listener.Send(frame.ToJsonFor(listener.User, texts, isResent: true));
            _listeners.Add(listener);
        }
    }

    public void Leave(LiveSocket listener)
    {
        lock (_lock)
            _listeners.Remove(listener);
    }

    public void Broadcast(ChatFrame frame)
    {
        lock (_lock)
        {
            if (frame.Kind is ChatKind.Streamer or ChatKind.Viewer)
                _latest.Add(frame);
            if (_latest.Count > MaxKept)
                _latest.RemoveAt(0);
            Send(frame, isResent: false);
        }
    }

    /// <summary>Sends the frame only if it is the first of its kind from this user to the same recipient.</summary>
    public void BroadcastOnce(ChatFrame frame)
    {
        lock (_lock)
            if (_sentOnce.Add((frame.Kind, frame.Sender.Id, frame.Recipient)))
                Broadcast(frame);
    }

    /// <summary>The user's next entry is news again, unless they have come back already.</summary>
    public void ForgetEntry(User user)
    {
        lock (_lock)
            if (!_listeners.Exists(listener => listener.User.Id == user.Id))
                _sentOnce.Remove((ChatKind.Enter, user.Id, ""));
    }

    /// <summary>Hides the viewers' comments that the order names by their id or their writer, also from listeners who join later.</summary>
    public void Hide(ChatFrame order)
    {
        lock (_lock)
        {
            for (var i = 0; i < _latest.Count; i++)
                if (_latest[i] is { Kind: ChatKind.Viewer } comment && (comment.Id == order.TargetComment || comment.Sender.Id == order.TargetUser))
                    _latest[i] = comment with
                    {
                        Notice = order.Notice,
                        IsHiddenWithWriter = order.TargetComment == "" && (comment.Notice is null || comment.IsHiddenWithWriter),
                    };
            Broadcast(order);
        }
    }

    /// <summary>Shows the comments again that were hidden only because their writer was banned.</summary>
    public void Unhide(ChatFrame order)
    {
        lock (_lock)
        {
            Broadcast(order);
            for (var i = 0; i < _latest.Count; i++)
                if (_latest[i] is { IsHiddenWithWriter: true } comment && comment.Sender.Id == order.TargetUser)
                {
                    _latest[i] = comment with { Notice = null, IsHiddenWithWriter = false };
                    Send(_latest[i], isResent: true);
                }
        }
    }

    private void Send(ChatFrame frame, bool isResent)
    {
        foreach (var listener in _listeners.Where(listener => frame.Recipient == "" || frame.Recipient == listener.User.Id))
            listener.Send(frame.ToJsonFor(listener.User, texts, isResent));
    }
}

namespace Tesmira.Worlds;

/// <summary>Treats the triggers on its object and below as one area, and reports when the main player enters and leaves it.</summary>
public abstract class WorldMainPlayerArea : Component
{
    private readonly HashSet<(Collider Trigger, WorldPlayer Player)> _inside = [];

    private WorldPlayer? _lastPlayer;
    private bool _isPresent;

    [Inject]
    protected WorldMatchManager MatchManager { get; private set; }

    public bool IsTarget(WorldPlayer? worldPlayer) => MatchManager.IsMainPlayer(worldPlayer);

    /// <param name="mainPlayer">May be destroyed when it has left.</param>
    protected abstract void OnPresenceChanged(bool isPresent, WorldPlayer mainPlayer);

    protected override void OnStart()
    {
        foreach (var trigger in Owner.GetAllBelow<Collider>(inactiveToo: true).ToArray())
            trigger.Owner.GetOrAdd<ContactRelay>().Contacts.Where(contact => contact.Own == trigger).Subscribe(Note).AddTo(this);
        // Also while it is inactive, so that an area which is switched off is left.
        App.Frame.Each(Stage.Update).Subscribe(_ => Evaluate()).AddTo(this);
    }

    private void Note(Contact contact)
    {
        if (contact.Other.Owner.Get<WorldPlayer>() is not { } player)
            return;
        if (contact.Phase == ContactPhase.Ended)
            _inside.Remove((contact.Own, player));
        else
            _inside.Add((contact.Own, player));
    }

    private void Evaluate()
    {
        _inside.RemoveWhere(static touch => !touch.Trigger.Running || !touch.Player.Running);
        var isPresent = false;
        foreach (var (_, player) in _inside)
            if (IsTarget(player))
            {
                isPresent = true;
                _lastPlayer = player;
            }
        if (isPresent == _isPresent)
            return;

        _isPresent = isPresent;
        OnPresenceChanged(isPresent, _lastPlayer!);
    }

    private sealed class ContactRelay : Component
    {
        public Subject<Contact> Contacts { get; } = new();

        protected override void OnContact(in Contact contact) => Contacts.OnNext(contact);
    }
}

/// <summary>Notifies the event components on the same object when the main player enters and leaves.</summary>
public sealed class WorldTriggerGroup : WorldMainPlayerArea
{
    private readonly List<WorldTriggersEventBase> _events = [];

    public void Register(WorldTriggersEventBase evt)
    {
        if (!_events.Contains(evt))
            _events.Add(evt);
    }

    public void Unregister(WorldTriggersEventBase evt) => _events.Remove(evt);

    protected override void OnPresenceChanged(bool isPresent, WorldPlayer mainPlayer)
    {
        foreach (var evt in _events.ToArray())
            if (isPresent)
                evt.OnEnteredMainPlayer(mainPlayer);
            else
                evt.OnExitedMainPlayer(mainPlayer);
    }
}

/// <summary>Needs a <see cref="WorldTriggerGroup"/> on the same object.</summary>
public abstract class WorldTriggersEventBase : Component
{
    public abstract void OnEnteredMainPlayer(WorldPlayer mainPlayer);

    public abstract void OnExitedMainPlayer(WorldPlayer mainPlayer);

    protected override void OnCreate()
    {
        var group = Owner.Require<WorldTriggerGroup>();
        group.Register(this);
        Disposable.Create(() => group.Unregister(this)).AddTo(this);
    }
}

/*
 * Drives one avatar's animator from a panel of buttons. Each `DebugVodoAnimationButton` carries
 * the name of a trigger, which `Play` fires on the animator that `ChangeAvatar` chose last. Tabs
 * switch between lists of such buttons, and the next button steps through the avatars. Both
 * choices go through `Choose`, which stores a valid index in the preferences, and `OnStart`
 * restores them once the buttons are wired.
 */
namespace Tesmira.Fishing;

/// <summary>Plays any motion of the game on one player's avatar.</summary>
public sealed class DebugVodoAnimationTest : Component
{
    private const string TabKey = "lastSelectTab";
    private const string AvatarKey = "lastSelectAvatar";

    [Inject]
    private readonly VodoAvatarController _avatars;

    private Animator? _animator;
    private string _lastTrigger = "";

    [Authored]
    private readonly List<SceneObject> _changeAnimationList = [];

    [Authored(SameCountAs = nameof(_changeAnimationList))]
    private readonly List<Button> _tabs = [];

    [Authored]
    private readonly SceneObject _tabParent;

    [Authored]
    private readonly Button _listCloseButton;

    [Authored]
    private readonly Button _nextAvatar;

    public void ChangeAnimationList(int tabIndex)
    {
        // An index out of range leaves the lists as they are.
        if (Choose(_changeAnimationList, tabIndex, TabKey) is { } chosen)
            _changeAnimationList.ForEach(list => list.Active = list == chosen);
    }

    /// <param name="avatarIndex">-1 for the next avatar.</param>
    public void ChangeAvatar(int avatarIndex)
    {
        var avatars = _avatars.GetAnimatorListWithFirstValue("");
        // An unknown or null animator has index -1, so the next one is 0; with 3 avatars, 2 also
        // leads to 0. `Math.Max` avoids a division by zero when there are none, and `_animator`
        // then becomes null.
        _animator = Choose(avatars, avatarIndex == -1 ? (avatars.IndexOf(_animator!) + 1) % Math.Max(1, avatars.Count) : avatarIndex, AvatarKey);
    }

    protected override void OnStart()
    {
        // Includes inactive objects, because the buttons of hidden tabs need their subscription
        // too.
        foreach (var motion in Owner.GetAllBelow<DebugVodoAnimationButton>(inactiveToo: true))
            motion.Owner.Require<Button>().Clicked.Subscribe(_ => Play(motion.AnimationName)).AddTo(this);
        foreach (var (index, tab) in _tabs.Index())
            tab.Clicked.Subscribe(_ => ChangeAnimationList(index)).AddTo(this);
        _nextAvatar.Clicked.Subscribe(_ => ChangeAvatar(-1)).AddTo(this);
        var open = _tabParent.Rect.Position;
        // Each click flips the state, starting from open, so the first click closes the list.
        _listCloseButton
            .Clicked.Scan(false, (isClosed, _) => !isClosed)
            .Subscribe(isClosed => Slide(isClosed ? open with { X = 0 } : open))
            .AddTo(this);
        ChangeAnimationList(App.Preferences.Get(TabKey, 0));
        ChangeAvatar(App.Preferences.Get(AvatarKey, 0));
    }

    private static T? Choose<T>(List<T> among, int index, string key)
        where T : class
    {
        // Gives null for an index that is negative or too large, and the stored index then stays
        // unchanged.
        var chosen = among.ElementAtOrDefault(index);
        if (chosen is null)
            App.Log.Warning("Index out of length");
        else
            App.Preferences.Set(key, index);
        return chosen;
    }

    private void Play(string trigger)
    {
        if (_animator == null)
            return;
        // Withdraws the previous trigger, so that a motion still pending does not play after the
        // new one.
        if (_lastTrigger != "")
            _animator.ResetTrigger(_lastTrigger);
        _animator.Trigger(trigger);
        _lastTrigger = trigger;
    }

    private void Slide(Vector2 to)
    {
        _tabParent.Rect.MoveTo(to, 0.2f);
        var arrow = _listCloseButton.Owner.Find("Icon")!;
        // An X of 0 stands for closed here, so the authored open position needs another X for the
        // arrow to turn back.
        Tween.Value(to.X == 0 ? 0 : 180, to.X == 0 ? 180 : 0, 0.25f, z => arrow.LocalAngles = new Vector3(0, 0, z)).BoundTo(arrow);
    }
}

[Needs(typeof(Button))]
public sealed class DebugVodoAnimationButton : Component
{
    [Authored]
    public string AnimationName { get; private set; } = "";

    /// <summary>
    /// The trigger's name is also the object's name and the label, so the button needs a text below
    /// it.
    /// </summary>
    protected override void OnStart() => Owner.Name = Owner.GetBelow<TextGraphic>()!.Text = AnimationName;
}

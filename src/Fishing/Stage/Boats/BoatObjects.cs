namespace Tesmira.Fishing;

/// <summary>The boats, of which one shows, and the positions of the four players on deck.</summary>
public sealed class BoatObjects : Component
{
    /// <summary>By the id of their skin; 0 shows until the owner's is known.</summary>
    [Authored]
    private readonly List<SceneObject> _boatArray = [];

    [Authored(Count = 4)]
    public List<SceneObject> AvatarLocators { get; private set; } = [];

    [Authored(Count = 4)]
    public List<SceneObject> AvatarEffects { get; private set; } = [];

    [Authored(Count = 4)]
    public List<SceneObject> AvatarAuraLv4 { get; private set; } = [];

    [Authored(Count = 4)]
    public List<SceneObject> AvatarAuraLv5 { get; private set; } = [];

    public IReadOnlyList<SceneObject> BoatArray => _boatArray;
    public Animator BoatAnimator => Owner.Require<Animator>();
    public SceneObject? Cabin { get; private set; }
    public SceneObject? CurrentBoat { get; private set; }

    /// <summary>An id without a boat shows the first.</summary>
    public void SetBoat(int index)
    {
        CurrentBoat = _boatArray.ElementAtOrDefault(index) ?? _boatArray[0];
        foreach (var boat in _boatArray)
            boat.Active = boat == CurrentBoat;
        if (CurrentBoat.Find("Cabin") is { } cabin)
            Cabin = cabin;
    }

    public async Task PlayAnimation(string animationTriggerName)
    {
        BoatAnimator.Trigger(animationTriggerName);
        await App.Frame.Next(Lifetime);
        // A trigger that no transition has taken by now would start the motion later.
        BoatAnimator.ResetTrigger(animationTriggerName);
    }

    public SceneObject? GetAvatarAura(int auraLv, int index) =>
        auraLv switch
        {
            4 => AvatarAuraLv4.ElementAtOrDefault(index),
            5 => AvatarAuraLv5.ElementAtOrDefault(index),
            _ => null,
        };

    public void ResetAura(int index) => AvatarAuraLv4[index].Active = AvatarAuraLv5[index].Active = false;

    protected override void OnStart()
    {
        if (CurrentBoat == null)
            SetBoat(0);
        PlayAnimation("Marina").Forget();
    }
}

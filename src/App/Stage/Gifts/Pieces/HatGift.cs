namespace Tesmira.Features;

/// <summary>Takes the place of whatever the wearer has on the head. A game's prop does that, too.</summary>
public sealed class HatGift : GiftBehaviour
{
    /// <summary>The piece on the head, if the rest is worn elsewhere. It gives way to gifts that are hats.</summary>
    [Authored]
    private readonly SceneObject? _piece;

    [Inject]
    private readonly LiveClosetStatus _liveClosetStatus;

    private IDisposable? _replacement;

    /// <summary>A gift appears on the stage, and only then goes to its wearer.</summary>
    protected override bool SetUp()
    {
        ReplaceHat();
        // Not at the start: nothing is injected into a game's prop.
        _liveClosetStatus.IsOpen.Skip(1).Where(_ => Owner.ActiveInScene).Subscribe(_ => ReplaceHat()).AddTo(this);
        return true;
    }

    /// <summary>The owner's avatar in the room isn't the one in the studio.</summary>
    public override void Rebind() => ReplaceHat();

    /// <summary>A prop appears on its wearer, and a gift that was put away comes back there.</summary>
    protected override void OnEnable() => ReplaceHat();

    protected override void OnDisable() => _replacement?.Dispose();

    private void ReplaceHat()
    {
        _replacement?.Dispose();
        // The closet hides gifts, and shows the own look as it will be saved.
        if (Gift != null && _liveClosetStatus.IsOpen.Value)
            return;
        var headwear = _piece != null ? _piece : Owner;
        var rank =
            Gift == null ? HeadwearRank.Prop
            : _piece != null ? HeadwearRank.Halo
            : HeadwearRank.Gift;
        _replacement = headwear.GetAbove<CharacterView>()?.WearOnHead(headwear, rank);
    }
}

namespace Tesmira.Features;

/// <summary>Takes the place of the wearer's own hat, inside which it would vanish. A game's prop does that, too.</summary>
public sealed class HatGift : GiftBehaviour
{
    private IDisposable? _replacement;

    /// <summary>A gift appears on the stage, and only then goes to its wearer.</summary>
    protected override bool SetUp()
    {
        ReplaceHat();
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
        var place = Owner;
        // Wings stay on the stage, and only their pieces go to the wearer.
        if (Gift != null && Gift.Target != null && Gift.Target.CharacterView is { } character)
            place = character.Transform;
        _replacement = place.GetAbove<CharacterView>()?.TakeOffHat();
    }
}

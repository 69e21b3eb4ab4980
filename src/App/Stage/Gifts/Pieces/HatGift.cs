namespace Tesmira.Features;

/// <summary>Takes the place of the wearer's own hat, inside which it would vanish.</summary>
public sealed class HatGift : GiftBehaviour
{
    private IDisposable? _replacement;

    public override void Rebind() => ReplaceHat();

    protected override bool SetUp()
    {
        ReplaceHat();
        return true;
    }

    /// <summary>The gift comes back after a photo, for which gifts are put away.</summary>
    protected override void OnEnable()
    {
        if (Gift != null)
            ReplaceHat();
    }

    protected override void OnDisable()
    {
        _replacement?.Dispose();
        _replacement = null;
    }

    private void ReplaceHat()
    {
        _replacement?.Dispose();
        _replacement = Gift.Target != null && Gift.Target.CharacterView is CharacterView character ? character.TakeOffHat() : null;
    }
}

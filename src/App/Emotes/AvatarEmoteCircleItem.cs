namespace Tesmira.Features;

/// <summary>One emote on the circle. It is there as soon as it can be played.</summary>
public sealed class AvatarEmoteCircleItem : Component
{
    private const float SelectedSize = 1.12f;

    [Authored]
    private readonly Image _closetIcon;

    [Authored]
    private readonly SceneObject _light;

    public AvatarEmoteContainer? Emote { get; private set; }

    public void SetEmote(AvatarEmoteContainer? emote, Sprite? icon) => (Emote, _closetIcon.Sprite, Owner.Active) = (emote, icon, emote != null);

    public void SetSelected(bool isSelected)
    {
        _light.Active = isSelected;
        var size = isSelected ? SelectedSize : 1;
        Owner.ScaleTo(new Vector3(size, size, 1), 0.12f).With(Ease.OutBack);
    }
}

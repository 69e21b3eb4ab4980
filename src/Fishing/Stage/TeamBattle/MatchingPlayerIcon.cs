/*
 * Fills a player's icon in two steps: level and attribute change at once, while the face follows
 * when its sprite has loaded. The returned task covers that loading, which is bound to the
 * component's lifetime.
 */
namespace Tesmira.Fishing;

/// <summary>A player's face, with level and attribute.</summary>
public sealed class MatchingPlayerIcon : Component
{
    [Inject]
    private readonly VodoResourceManager _vodoResourceManager;

    [Authored]
    private readonly Image _iconImage;

    [Authored]
    private readonly TextGraphic _levelText;

    [Authored]
    private readonly PlayerStatusSettingAttributeIcon? _attributeIcon;

    /// <summary>A level below 0 leaves its text as it is.</summary>
    public Task UpdateIconInfo(string pumloId, int level, PlayerAttributeType attributeType)
    {
        if (level >= 0)
            _levelText.Text = $"{level}";
        if (_attributeIcon != null)
            _attributeIcon.SetAttribute(attributeType);
        return SetIcon(pumloId);
    }

    /// <summary>
    /// The level of -1 keeps the text, while None switches the attribute icon off.
    /// </summary>
    public Task SetOnlyIcon(string pumloId) => UpdateIconInfo(pumloId, -1, PlayerAttributeType.None);

    /// <summary>
    /// The awaited result is a sprite, so the inner call picks the overload below and does not
    /// recurse.
    /// </summary>
    public async Task SetIcon(string pumloId) => SetIcon(await _vodoResourceManager.LoadAvatarIcon(pumloId, Defines.ImageSize, Lifetime));

    public void SetIcon(Sprite? sprite) => _iconImage.ShowOrHide(sprite);

    public void ShowIcon() => Owner.Active = true;

    public void HideIcon() => Owner.Active = false;
}

[Needs(typeof(Image))]
public sealed class PlayerStatusSettingAttributeIcon : Component
{
    /// <summary>In the order of <see cref="PlayerAttributeType"/>, without the first.</summary>
    [Authored]
    private readonly Sprite[] _attributeIconSprites = [];

    public void SetAttribute(PlayerAttributeType type)
    {
        // Value 1 takes sprite 0, value 2 sprite 1. An index outside the array, such as -1, gives
        // a null sprite instead of an exception.
        Owner.Require<Image>().Sprite = _attributeIconSprites.ElementAtOrDefault((int)type - 1);
        Owner.Active = type != PlayerAttributeType.None;
    }
}

/*
 * The panels turn a player's contact into a request to WorldGiftManager and put nothing on an
 * avatar themselves. The equip panel takes its gift from the current theme, by its own index into
 * EquipGiftIds, and does so again at each theme change. Both leave it to WorldPlayer.Entering to
 * decide whether a contact counts, and pulse once they have sent their request.
 */
namespace Tesmira.Worlds;

/// <summary>Puts one of the current theme's gifts on a player who steps on it.</summary>
public sealed class AccessoryGiftPanel : Component
{
    [Authored]
    private readonly int _giftIndex;

    [Authored]
    private readonly SpriteRenderer? _giftIconRenderer;

    [Inject]
    private readonly WorldThemeManager _themeManager;

    [Inject]
    private readonly WorldGiftManager _giftManager;

    /// <summary>
    /// Negative until a theme has assigned a gift; OnContact sends no request until then.
    /// </summary>
    private int _giftId = -1;

    public void SetGiftId(int giftId)
    {
        _giftId = giftId;
        if (_giftIconRenderer != null)
            _giftIconRenderer.Sprite = _giftManager.TryGetGiftMaster(giftId, out var master) ? master.Icon : null;
    }

    protected override void OnStart() =>
        _themeManager
            .CurrentTheme.WhereNotNull()
            .Subscribe(theme =>
            {
                // If the theme has three gifts, the panels with indexes 0 to 2 show and one with
                // index 3 hides.
                Owner.Active = _giftIndex < theme.EquipGiftIds.Count;
                if (Owner.Active)
                    SetGiftId(theme.EquipGiftIds[_giftIndex]);
            })
            .AddTo(this);

    protected override void OnContact(in Contact contact)
    {
        if (contact.Phase == ContactPhase.Began)
            WorldDebugLog.AddLog($"On Enter Gift Collision. gift_id = {_giftId}, other collider = {contact.Other.Name}");
        if (_giftId < 0 || WorldPlayer.Entering(contact) is not { } player)
            return;
        _giftManager.RequestEquipGift(player.Member!, _giftId);
        Owner.Pulse();
    }
}

/// <summary>Removes the gifts of a player who steps on it.</summary>
public sealed class RemoveAccessoryGiftPanel : Component
{
    [Inject]
    private readonly WorldGiftManager _giftManager;

    protected override void OnContact(in Contact contact)
    {
        if (WorldPlayer.Entering(contact) is not { } player)
            return;
        _giftManager.RequestRemoveEquipGift(player.Member!);
        Owner.Pulse();
    }
}

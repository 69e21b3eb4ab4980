/*
 * Turns a contact that counts as a player's entering into a theme request, made in the name of
 * that player's member. With _onlyOwner set, players other than the owner are ignored.
 */
namespace Tesmira.Worlds;

/// <summary>Requests its theme when a player steps on it.</summary>
public sealed class WorldThemePanel : Component
{
    [Authored]
    private readonly string _themeKey = "";

    [Authored]
    private readonly bool _onlyOwner;

    [Inject]
    private readonly WorldThemeManager _themeManager;

    protected override void OnContact(in Contact contact)
    {
        if (contact.Phase == ContactPhase.Began)
            WorldDebugLog.AddLog($"On Enter ThemePanel Collision. themeKey = {_themeKey}, other collider = {contact.Other.Name}");
        if (WorldPlayer.Entering(contact) is not { } player || (_onlyOwner && !player.Is(ActiveTarget.Owner)))
            return;
        // The pulse answers the step and not a change of theme: it comes even if no theme has this
        // key.
        _themeManager.RequestChangeTheme(player.Member!, _themeKey);
        Owner.Pulse();
    }
}

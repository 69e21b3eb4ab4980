/*
 * Turns a player's step onto the panel into a request to WorldPropManager, which passes it on as
 * an event; nothing is equipped here. The theme subscription keeps the prop id and icon current,
 * and contacts use whichever id was set last. Panels that release props ignore the theme.
 */
namespace Tesmira.Worlds;

/// <summary>Gives a player who steps on it one of the current theme's props, or takes theirs away.</summary>
public sealed class WorldPropPanel : Component
{
    [Authored]
    private readonly int _worldPropIndex;

    [Authored]
    private readonly WorldPropPanelActionType _actionType;

    [Authored]
    private readonly SpriteRenderer? _panelIconRenderer;

    [Inject]
    private readonly WorldThemeManager _themeManager;

    [Inject]
    private readonly WorldPropManager _propManager;

    private int _worldPropId = -1;

    public enum WorldPropPanelActionType
    {
        None,
        Do,
        Release,
    }

    public void Refresh(int worldPropId, bool force)
    {
        // Ids of 0 or less, like the initial -1, and unknown ids clear the icon.
        if (_panelIconRenderer != null && (force || worldPropId != _worldPropId))
            _panelIconRenderer.Sprite = worldPropId > 0 && _propManager.TryGetMaster(worldPropId, out var master) ? master.Icon : null;
        _worldPropId = worldPropId;
    }

    protected override void OnStart()
    {
        // Forced because the id equals the stored one, which would otherwise leave the icon
        // untouched.
        Refresh(_worldPropId, force: true);
        _themeManager
            .CurrentTheme.WhereNotNull()
            .Where(_ => _actionType != WorldPropPanelActionType.Release)
            .Subscribe(theme =>
            {
                // With index 2, a theme of two props hides the panel, and one of three shows its
                // last.
                Owner.Active = _worldPropIndex < theme.WorldPropIds.Count;
                if (Owner.Active)
                    Refresh(theme.WorldPropIds[_worldPropIndex], force: false);
            })
            .AddTo(this);
    }

    protected override void OnContact(in Contact contact)
    {
        if (contact.Phase == ContactPhase.Began)
            WorldDebugLog.AddLog($"On Enter WorldPropPanel Trigger. worldPropId = {_worldPropId}, other collider = {contact.Other.Name}");
        if (WorldPlayer.Entering(contact) is not { Member: { } member })
            return;
        // Releasing needs no valid id. Type None or an unknown prop returns before the pulse.
        if (_actionType == WorldPropPanelActionType.Release)
            _propManager.RequestRemoveEquipProp(member);
        else if (_actionType == WorldPropPanelActionType.Do && _propManager.TryGetMaster(_worldPropId, out _))
            _propManager.RequestEquipProp(member, _worldPropId);
        else
            return;
        Owner.Pulse();
    }
}

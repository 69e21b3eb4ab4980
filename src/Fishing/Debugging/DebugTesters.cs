namespace Tesmira.Fishing;

/// <summary>In a developer's game, F5 to F8 open the tester of motions, cut scenes, dialogs or buttons over the game, and close it again.</summary>
public sealed class DebugTesters : Component
{
    private SceneObject? _shown;

    [Inject]
    private readonly VodoResourceManager _resourceManager;

    protected override void OnStart()
    {
        this.OnKey(Key.F5, () => Toggle("Motions").Forget());
        this.OnKey(Key.F6, () => Toggle("CutScenes").Forget());
        this.OnKey(Key.F7, () => Toggle("Dialogs").Forget());
        this.OnKey(Key.F8, () => Toggle("Buttons").Forget());
    }

    private async Task Toggle(string tester)
    {
        if (_shown != null)
        {
            _shown.Destroy();
            return;
        }
        _shown = await _resourceManager.InstantiateAdditionalPrefab("Debug/" + tester, Owner, Lifetime);
        if (_shown != null)
            _shown.Active = true;
    }
}

internal static class DebugKeys
{
    public static void OnKey(this Component listener, Key key, Action act) =>
        App.Input.Keys.Where(press => press.Key == key && !press.Repeated && !App.Ui.TookKey).Subscribe(_ => act()).AddTo(listener);
}

/// <summary>Hands an action to a fisherman as if it had come from the server.</summary>
public sealed class VodoDebugTeamBattle(FishingPresenter presenter)
{
    public void Send(FishermanBehaviour.DGSPlayerAction sendAction)
    {
        if (presenter.FishermanOf(sendAction.PumloId) is { } fisherman)
            fisherman.AddQueue(sendAction);
        else
            App.Log.Error($"'{sendAction.PumloId}' does not fish.");
    }
}

namespace Tesmira.Fishing;

/// <summary>A button to press; without a timeout it is waited for for ever.</summary>
public sealed class AutoClickButtonTarget
{
    [Authored]
    public string ButtonName { get; set; } = "";

    [Authored]
    public float Timeout { get; set; }
}

/// <summary>Presses buttons one after another as they appear, to get a developer into the game.</summary>
public sealed class DebugAutoClicker : Component
{
    private const float DefaultInvokeDelay = 1;

    private int _next;
    private float _intervalTime;
    private float _elapsedTime;

    [Authored]
    private readonly List<AutoClickButtonTarget> _targetButtonList = [];

    [Authored]
    private readonly float _interval = 0.3f;

    protected override void OnLate()
    {
        if (_next >= _targetButtonList.Count || App.Scene.Get<LoadingPresenter>() != null)
            return;
        _intervalTime += App.Time.Delta;
        if (_intervalTime < _interval)
            return;
        var target = _targetButtonList[_next];
        _elapsedTime += App.Time.Delta;
        if (App.Scene.Find(target.ButtonName)?.Get<Button>() is { Running: true } button)
            Observable.Timer(TimeSpan.FromSeconds(DefaultInvokeDelay)).Subscribe(_ => button.Click()).AddTo(button);
        else if (target.Timeout > 0 && _elapsedTime > target.Timeout)
            App.Log.Warning($"[DEBUG]ボタン{target.ButtonName}が見つからなかったため、次のボタンの処理に映ります");
        else
            return;
        _next++;
        _intervalTime = 0;
        _elapsedTime = 0;
    }
}

/// <summary>Starts the program, and lets the clicker go on from there.</summary>
public sealed class DebugInitScene : Component
{
    [Authored]
    private readonly DebugAutoClicker _autoClicker;

    protected override void OnStart() => Load().Forget();

    private async Task Load()
    {
        Owner.KeepOnSceneChange();
        await App.Scene.LoadAsync("Tesmira/Scenes/Boot", Lifetime);
        _autoClicker.Enabled = true;
    }
}

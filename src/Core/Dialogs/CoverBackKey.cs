namespace Tesmira.Core;

/// <summary>On the loading cover: keeps the back key from the windows beneath, or gives up the wait with it.</summary>
internal sealed class CoverBackKey : Component
{
    public static bool IsAnyTaken => App.Scene.Get<CoverBackKey>() is { IsTaken: true };

    public bool IsTaken { get; set; }

    /// <summary>Null where the wait cannot be given up.</summary>
    public Action? GiveUp { get; set; }

    protected override void OnCreate() => BackKeyHelper.PressesForCover.Subscribe(_ => GiveUp?.Invoke()).AddTo(this);
}

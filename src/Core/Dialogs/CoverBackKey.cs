namespace Tesmira.Core;

/// <summary>On what covers a window: keeps the back key from that window, and may do something of its own with it.</summary>
public sealed class CoverBackKey : Component
{
    public static bool IsAnyTaken => App.Scene.GetAll<CoverBackKey>().Any(static key => key.IsTaken);

    public bool IsTaken { get; set; }

    /// <summary>Null where it cannot be left.</summary>
    public Action? GiveUp { get; set; }

    protected override void OnCreate() => BackKeyHelper.PressesForCover.Subscribe(_ => GiveUp?.Invoke()).AddTo(this);
}

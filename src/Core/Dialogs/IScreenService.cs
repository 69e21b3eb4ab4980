namespace Tesmira.Core;

/// <summary>Dialogs that count as a screen of their own. The name travels.</summary>
public enum DialogType
{
    None,
    GachaPurchaseConfirm,
    GachaAnimation,
    GachaResult,
    StreamingCollabGuestList,
    FurnitureGachaPurchaseConfirm,
    FurnitureGachaAnimation,
    FurnitureGachaResult,
}

/// <summary>Keeps the host informed of what the user sees.</summary>
public interface IScreenService
{
    /// <summary>What the host was told last.</summary>
    string CurrentScreenName { get; }

    /// <summary>A dialog counts as the screen until it emits for the first time.</summary>
    void SetDialog(DialogType dialogType, Observable<Unit> onFinish);
}

namespace Tesmira.Core;

/// <summary>Dialogs that are reported to the host as a screen of their own, by name.</summary>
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

/// <summary>States of a window that are reported to the host as a screen of their own, by name.</summary>
public enum ParticularScreenType
{
    None,
    LiveGacha,
    LiveFurnitureGachaItemList,
    StreamingSettings,
    MyProfileIconConfirm,
    AvatarCameraShoot,
    EmotePromotion,
}

/// <summary>Keeps the host informed of what the user sees.</summary>
public interface IScreenService
{
    /// <summary>What the host was told last.</summary>
    string CurrentScreenName { get; }

    /// <summary>Reports this screen to the host, in place of the window, until the stream emits for the first time.</summary>
    void SetCurrentParticularScreen<T>(ParticularScreenType screenType, Observable<T> onFinish);

    /// <summary>Reports the dialog as the screen until the stream emits for the first time.</summary>
    void SetDialog(DialogType dialogType, Observable<Unit> onFinish);
}

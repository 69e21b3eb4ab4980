/*
 * Turns steps of the download screen, the avatar making and the camera permission into analytics
 * events. Most methods go through View or Select, which choose the event name and build the
 * parameters, and then through LogForNewUser, which drops the event unless the tutorial or sign-up
 * is running. The system's camera answers call LogUserEvent directly and so skip that check.
 */
namespace Tesmira.Features;

/// <summary>Reports a new user's progress to the host. Outside the tutorial and the sign-up it reports only the camera permission.</summary>
public sealed class EventTrackerTutorial(INativeInterfaceOutput nativeInterfaceOutput, TutorialService tutorialService, SignUpService signUpService)
{
    public void ShowDownload() => View("data_dl");

    public void ShowConfirmDownload() => View("data_dl_confirm");

    public void TapConfirmDownload() => Select("data_dl_confirm");

    /// <summary>
    /// The number sent is one higher than the argument: page 0 is reported as "1".
    /// </summary>
    public void SwipeForwardDownloadScreen(int page) => Select("next", $"{page + 1}");

    public void SwipeBackDownloadScreen(int page) => Select("prev", $"{page + 1}");

    public void ShowAvatarMaking() => LogForNewUser("tutorial_begin", []);

    public void TapFemaleAvatar() => Select("avatar_base_body", "F");

    public void TapMaleAvatar() => Select("avatar_base_body", "M");

    public void ShowCameraPermission() => View("camera_permission_app");

    public void TapCameraPermission() => Select("camera_permission_app", "1");

    /// <summary>The answers to the system's question are sent for every user.</summary>
    public void AllowCameraPermission() => LogUserEvent("select_content", Content("camera_permission_os", "1"));

    public void DenyCameraPermission() => LogUserEvent("select_content", Content("camera_permission_os", "0"));

    public void FinishAvatarMaking() => Select("avatar_make_complete");

    public void TakePicture() => Select("avatar_icon");

    public void FinishTakingPicture() => Select("avatar_icon_created");

    public void RetakePicture() => Select("avatar_icon_retake");

    /// <summary>
    /// Without an id the content_id key is left out altogether, rather than sent with a null value.
    /// </summary>
    private static Dictionary<string, object?> Content(string type, string? id) =>
        id is null ? new() { ["content_type"] = type } : new() { ["content_type"] = type, ["content_id"] = id };

    private void View(string itemName) => LogForNewUser("view_item", new() { ["item_name"] = itemName });

    private void Select(string type, string? id = null) => LogForNewUser("select_content", Content(type, id));

    /// <summary>
    /// The state is read anew at each call, so the same method may report now and stay silent once
    /// both flags are false.
    /// </summary>
    private void LogForNewUser(string eventName, Dictionary<string, object?> eventParam)
    {
        if (tutorialService.IsTutorialPhase1 || signUpService.IsSignUp)
            LogUserEvent(eventName, eventParam);
    }

    private void LogUserEvent(string eventName, Dictionary<string, object?> eventParam) =>
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeUserEventLog(eventName, eventParam));
}

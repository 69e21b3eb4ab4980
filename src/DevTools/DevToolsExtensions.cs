namespace Tesmira.DevTools;

/// <summary>Additions to the app's classes that several tools use.</summary>
internal static class DevToolsExtensions
{
    /// <summary>True for OK.</summary>
    public static async Task<bool> AskAsync(
        this DialogFactory dialogFactory,
        string question,
        CancellationToken cancel,
        string okLabel = "OK",
        string cancelLabel = "Cancel"
    )
    {
        var dialog = await dialogFactory.MakeConfirmDialogAsync(cancel);
        dialog.SetupButton(okLabel, cancelLabel);
        // Allows tags: some questions have a warning in red, and none contain text from users.
        dialog.Owner.Find("Text")!.Require<PlainText>().Tags = true;
        return await dialog.ShowDialogAsync(question, forbidClose: false, cancel);
    }

    extension(AvatarModerator avatar)
    {
        /// <summary>The user's own avatar on stage.</summary>
        public static AvatarModerator? FindMyAvatar() =>
            App.Scene.GetAll<AvatarModerator>().FirstOrDefault(static found => found.AvatarType == AvatarType.Local);

        /// <summary>Restores the animation and the tracking of an avatar that was posed.</summary>
        public void RestoreAnimatorController()
        {
            if (!avatar.Controller.Initialized.CurrentValue)
                return;
            avatar.CharacterView!.Animator.Enabled = true;
            avatar.Controller.Animation!.RestoreDefaultRuntimeAnimatorController();
            avatar.Controller.ResetBlendShape();
            avatar.Controller.SetTrackingMode(ApplyTrackingMode.FullBody, immediate: true);
            avatar.Controller.ApplyHeelSoleDirect();
            App.Scene.Get<AvatarTracker>()?.StartFaceTracking();
        }
    }
}

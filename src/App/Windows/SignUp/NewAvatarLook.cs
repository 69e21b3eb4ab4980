namespace Tesmira.Features;

/// <summary>Chooses the look in which a new avatar is saved. Saving again during the same sign-up uses the same look.</summary>
public sealed class NewAvatarLook(SignUpService signUpService, ClosetService closetService, DialogFactory dialogFactory)
{
    /// <summary>Asks before replacing a look that the user has made. Returns null if they want to keep it.</summary>
    public async Task<int?> ChooseAsync(CancellationToken cancellationToken)
    {
        var presets = signUpService.TutorialAvatarPresets ?? [];
        var look = signUpService.Look ?? closetService.FindLookForNewAvatar(presets.Select(static preset => preset.UserAvatar));
        if (look is null && await ConfirmReplaceAsync(closetService.SelectedId, cancellationToken))
            look = closetService.SelectedId;
        signUpService.Look = look;
        return look;
    }

    private Task<bool> ConfirmReplaceAsync(int look, CancellationToken cancellationToken) =>
        dialogFactory.ConfirmAsync(
            Localizer.GetFormattedString(Label.SignUpReplaceLook, look + 1),
            Label.SignUpReplaceLookOk,
            Label.CommonCancel,
            cancellationToken
        );
}

namespace Tesmira.Features;

/// <summary>Chooses where a new avatar is kept. Saved again on the same way, it stays there.</summary>
public sealed class NewAvatarLook(SignUpService signUpService, ClosetService closetService, DialogFactory dialogFactory)
{
    /// <summary>Asks when something that the user has made would be lost; null when they want to keep it.</summary>
    public async Task<int?> ChooseAsync(CancellationToken cancellationToken)
    {
        var readyMade = signUpService.TutorialAvatarPresets ?? [];
        var look = signUpService.Look ?? closetService.FindLookForNewAvatar(readyMade.Select(static preset => preset.UserAvatar));
        if (look is null && await MayReplaceAsync(closetService.SelectedId, cancellationToken))
            look = closetService.SelectedId;
        signUpService.Look = look;
        return look;
    }

    private Task<bool> MayReplaceAsync(int look, CancellationToken cancellationToken) =>
        dialogFactory.ConfirmAsync(
            Label.SignUpReplaceLookOk,
            Label.CommonCancel,
            Localizer.GetFormattedString(Label.SignUpReplaceLook, look + 1),
            cancellationToken
        );
}

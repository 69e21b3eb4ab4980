namespace Tesmira.Features;

/// <summary>The looks from which a new user chooses, and the choice.</summary>
public sealed class SignUpService(SignUpRepository repository, AppDataHolder appDataHolder)
{
    public bool IsSignUp => SignUpLaunchOption.MatchType(appDataHolder.LaunchOption);

    /// <summary>Null until they have loaded.</summary>
    public TutorialAvatarPreset[]? TutorialAvatarPresets { get; private set; }

    public int SelectedIndex { get; set; }

    /// <summary>Whether the user has changed the chosen avatar in the closet.</summary>
    public bool IsCustomized { get; set; }

    /// <summary>The index of the look under which the new avatar is saved; null until that is decided.</summary>
    public int? Look { get; set; }

    /// <summary>The looks that the user had, and which of them they wore, before the new avatar was saved; null until then.</summary>
    public (IReadOnlyList<AvatarPartsContainer> Looks, int Worn)? FormerLooks { get; set; }

    /// <summary>The name of a user who has just signed up and hasn't been greeted yet.</summary>
    public string? NewName { get; set; }

    /// <summary>True until the presets have been shown once.</summary>
    public ReactiveProperty<bool> IsInitialStartup { get; } = new(true);

    /// <summary>Fetches the presets unless they have loaded. An empty list is a failure.</summary>
    public async Task<APIResponse<TutorialAvatarPreset[]>> SetupAsync(CancellationToken cancellationToken)
    {
        if (TutorialAvatarPresets is not null)
            return new(TutorialAvatarPresets);
        var response = await GetTutorialAvatarPresetsAsync(cancellationToken);
        if (response.Ok)
            TutorialAvatarPresets = response.Result;
        return response;
    }

    public async Task<APIResponse<TutorialAvatarPreset[]>> GetTutorialAvatarPresetsAsync(CancellationToken cancellationToken)
    {
        var response = await repository.GetTutorialAvatarPresets(cancellationToken);
        return response is { Ok: true, Result: [] } ? new(ErrorHandler.MakePumloError(ClientErrorCode.JsonParseError)) : response;
    }

    public TutorialAvatarPreset? GetSelectedTutorialAvatarPreset() => TutorialAvatarPresets?.ElementAtOrDefault(SelectedIndex);

    /// <summary>Forgets the chosen and the former looks. What was already saved stays saved.</summary>
    public void ForgetLooks()
    {
        Look = null;
        FormerLooks = null;
    }

    public void Reset()
    {
        TutorialAvatarPresets = null;
        IsCustomized = false;
        ForgetLooks();
        SelectedIndex = 0;
    }
}

/// <summary>Keeps the stage empty until it shows a preset.</summary>
public sealed class SignUpAvatarStateHolder(SignUpService signUpService) : IAvatarStateHolder
{
    public bool IsActive => signUpService.IsSignUp;
    public bool ShouldHideLocalAvatar => signUpService.IsInitialStartup.Value;
    public bool IsSelfAvatarShown => true;
    public bool ShouldHideBackground => signUpService.IsInitialStartup.Value;
    public Observable<string> OnUpdated => signUpService.IsInitialStartup.Skip(1).Select(static _ => "SignUp");
}

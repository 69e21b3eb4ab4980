namespace Tesmira.Features;

/// <summary>A view that was opened for forms needs no tracking, except in the closet.</summary>
public sealed class FormSubmissionAvatarStateHolder(AppDataHolder appDataHolder, FormSubmissionService formSubmissionService) : IAvatarStateHolder
{
    public bool IsActive => FormSubmissionLaunchOption.MatchType(appDataHolder.LaunchOption);

    public bool ShouldDisableTracker => !formSubmissionService.IsInCloset.Value;

    public Observable<string> OnUpdated => formSubmissionService.IsInCloset.Select(static _ => "FormSubmission");
}

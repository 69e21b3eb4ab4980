namespace Tesmira.Features;

/// <summary>Where the closet leads. That depends on what the view was opened for.</summary>
public sealed class ClosetNavigator(
    AppDataHolder appDataHolder,
    TutorialService tutorialService,
    SignUpService signUpService,
    FormSubmissionService formSubmissionService
)
{
    private LaunchOption Option => appDataHolder.LaunchOption;

    /// <summary>The window for which the user dresses up, if there is one.</summary>
    public WindowType? Caller =>
        FormSubmissionLaunchOption.MatchType(Option) || formSubmissionService.IsInCloset.Value ? WindowType.FormSubmission
        : ClusterExporterLaunchOption.MatchType(Option) ? WindowType.Exporter
        : null;

    public void Next()
    {
        if (signUpService.IsSignUp)
            signUpService.IsCustomized = true;
        if (tutorialService.IsTutorialPhase1 || signUpService.IsSignUp)
            tutorialService.IsPhasePhotography = true;
        RootNavigator.GetRouter().Transition(Caller ?? WindowType.Photography);
    }

    public void Back()
    {
        var router = RootNavigator.GetRouter();
        if (GachaLaunchOption.MatchType(Option) || ClosetLaunchOption.MatchType(Option) || AvatarShopLaunchOption.MatchType(Option))
            router.GoToVantorCloseState(startFromDownload: false);
        else if (Caller is { } caller)
            router.Transition(caller);
        else if (router.IsOpen(WindowType.Live))
            router.Pop();
        else if (signUpService.IsSignUp)
        {
            signUpService.IsCustomized = false;
            router.Transition(WindowType.SignUp);
        }
        else
            router.Transition(WindowType.Home);
    }
}

/// <summary>Where the profile photo leads. It ends the tutorial.</summary>
public sealed class PhotographyNavigator(AppDataHolder appDataHolder, TutorialService tutorialService)
{
    /// <summary>Whether the photo's window was opened by the room or the profile editor, which is still open below it.</summary>
    public bool HasCaller => RootNavigator.GetRouter().IsOpen(WindowType.Room) || RootNavigator.GetRouter().IsOpen(WindowType.Settings);

    public void Next()
    {
        var router = RootNavigator.GetRouter();
        var option = appDataHolder.LaunchOption;
        if (tutorialService.IsTutorialPhase1)
            router.GoToVantorCloseState(startFromDownload: true);
        else if (PhotoShootLaunchOption.MatchType(option) || GachaLaunchOption.MatchType(option) || ClosetLaunchOption.MatchType(option))
            router.GoToVantorCloseState(startFromDownload: false);
        else if (HasCaller)
            router.Pop();
        else
            router.Transition(SignUpLaunchOption.MatchType(option) ? WindowType.SignUp : WindowType.Home);
    }

    public void Back()
    {
        var router = RootNavigator.GetRouter();
        if (HasCaller)
            router.Pop();
        else
            router.Transition(WindowType.Closet);
    }
}

/// <summary>Where a page leads back that both the settings and the host open.</summary>
public sealed class SettingsPageNavigator(AppDataHolder appDataHolder)
{
    public void Back(Func<LaunchOption, bool> isOpenedByHost)
    {
        var router = RootNavigator.GetRouter();
        if (isOpenedByHost(appDataHolder.LaunchOption))
            router.GoToVantorCloseState(startFromDownload: false);
        else
            router.Transition(WindowType.Settings);
    }
}

/// <summary>Where the sign-up leads, which also has steps in the closet and in front of the camera.</summary>
public sealed class SignUpNavigator : IDisposable
{
    private readonly SignUpService _signUpService;
    private readonly IDisposable _reporting;

    /// <summary>Where a call has interrupted the user; else the sign-up's own window.</summary>
    private WindowType _next = WindowType.SignUp;

    public SignUpNavigator(SignUpService signUpService)
    {
        _signUpService = signUpService;
        _reporting = App.UnsavedWork.ReportStep(PutAside);
    }

    public void Next() => RootNavigator.GetRouter().Transition(WindowType.Closet);

    public void Back() => RootNavigator.GetRouter().Transition(_signUpService.IsCustomized ? WindowType.Closet : WindowType.SignUp);

    /// <summary>Takes up the looks of a sign-up that a call has interrupted.</summary>
    public void TakeUp()
    {
        var step = App.UnsavedWork.TakeUp<Step>();
        _next = step?.Window ?? WindowType.SignUp;
        if (step is null)
            return;
        _signUpService.Look = step.Look;
        _signUpService.FormerLooks = step.FormerLooks;
    }

    /// <summary>Call it when the stage is there: a sign-up that a call has interrupted goes on in the window where the user was.</summary>
    public void GoOn()
    {
        if (_next != WindowType.SignUp)
            RootNavigator.GetRouter().Transition(_next);
    }

    public void Dispose() => _reporting.Dispose();

    private Step? PutAside()
    {
        var window = RootNavigator.GetRouter().Bottom;
        // Before the first window, the step of an earlier call hasn't been taken up yet.
        if (!_signUpService.IsSignUp || window is WindowType.None or WindowType.Download or WindowType.Loading)
            return null;
        return new(window == WindowType.SignUp ? _next : window, _signUpService.Look, _signUpService.FormerLooks);
    }

    private sealed record Step(WindowType Window, int? Look, (IReadOnlyList<AvatarPartsContainer> Looks, int Worn)? FormerLooks);
}

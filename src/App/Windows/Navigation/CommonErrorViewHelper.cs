/*
 * Splits errors into two kinds by their action type. Those with None or ForceStop are shown in a
 * dialog that the caller waits for, and count as recoverable. All others start an action that runs
 * on unawaited, and the caller learns at once that the error is fatal. AppErrorHandler relies on
 * this: after a fatal result it resolves the waiting errors too, and keeps the token source alive
 * so that a reset can still close the notice.
 */
namespace Tesmira.Features;

/// <summary>Shows the user an error, and then does what it requires, such as opening the Download window.</summary>
public sealed class CommonErrorViewHelper(
    IConfiguration configuration,
    DialogFactory dialogFactory,
    CommonConfiguration commonConfiguration,
    INativeInterfaceOutput nativeInterfaceOutput,
    IScreenService screenService,
    UrlHandler urlHandler
)
{
    /// <summary>The actions that are running. Many calls may fail for the same reason, but the user sees only one notice.</summary>
    private readonly HashSet<ActionType> _runningActions = [];

    /// <summary>Completes when the user has closed the error, or at once if the error leads elsewhere.</summary>
    /// <param name="error">What went wrong.</param>
    /// <param name="cancellationToken">Closes what is shown, without its action.</param>
    public async Task<ErrorHandleResult> HandleCommonErrorAsync(PumloError error, CancellationToken cancellationToken)
    {
        if (error.ActionType is ActionType.None or ActionType.ForceStop)
        {
            await ShowErrorDialogAsync(error, cancellationToken);
            return ErrorHandleResult.CanRecover;
        }
        // Add returns false while the same action runs, so a second ForceUpdate error starts
        // nothing but still gets FatalError. The set belongs to this instance, which callers must
        // share for this to work.
        if (_runningActions.Add(error.ActionType))
            RunActionAsync(error.ActionType, cancellationToken).Forget();
        return ErrorHandleResult.FatalError;
    }

    private async Task RunActionAsync(ActionType action, CancellationToken cancellationToken)
    {
        try
        {
            await HandleFatalErrorAsync(action, cancellationToken);
        }
        finally
        {
            // Also reached on failure or cancellation; otherwise this instance could never run the
            // action again.
            _runningActions.Remove(action);
        }
    }

    private async Task HandleFatalErrorAsync(ActionType action, CancellationToken cancellationToken)
    {
        // An action without a matching case does nothing, though its error still counts as fatal.
        // That includes ForceAssetUpdate while the AssetDownload screen is current. Where a notice
        // is awaited, an exception from it, such as a cancellation, skips the step after it.
        switch (action)
        {
            case ActionType.Maintenance:
                Close();
                break;
            case ActionType.ForceUpdate:
                await dialogFactory.NotifyAsync(Localizer.GetString(Label.CommonErrorAndroidAppUpdate), cancellationToken, forbidClose: true);
                urlHandler.Open(commonConfiguration.StoreUrl);
                break;
            case ActionType.ForceAssetUpdate when screenService.CurrentScreenName != "AssetDownload":
                await dialogFactory.NotifyAsync(Localizer.GetString(Label.CommonErrorForceAssetUpdate), cancellationToken);
                RootNavigator.GetRouter().GoToAssetDownload();
                break;
            case ActionType.RequireApproveAgreement:
                await dialogFactory.NotifyAsync(Localizer.GetString(Label.ServerErrorRequireApproveAgreement), cancellationToken);
                Close();
                break;
            case ActionType.CloseByNoSession:
                await dialogFactory.NotifyAsync(Localizer.GetString(Label.CommonLogoutMessage), cancellationToken);
                Close();
                break;
        }
    }

    private static void Close() => RootNavigator.GetRouter().GoToVantorCloseState(startFromDownload: true);

    private async Task ShowErrorDialogAsync(PumloError error, CancellationToken cancellationToken)
    {
        // Returns before the host is told and without a dialog, so the caller gets CanRecover at
        // once.
        if (error.ShowType == ShowType.LogOnly)
            return;
        nativeInterfaceOutput.SendEvent(
            NativeEventUserEventLog.MakeViewItemShowErrorMessage(error.GetCodeWithPrefix(), error.Message, error.ErrorHint.Url)
        );
        var details = configuration.DebugMode ? ErrorHintHelper.FormatErrorForDebug(error) : "";
        await dialogFactory.NotifyAsync(TextOf(error), cancellationToken, details);
    }

    private static string TextOf(PumloError error)
    {
        var code = Localizer.GetString(Label.CommonErrorCodePrefix) + error.GetCodeWithPrefix();
        // LogOnly has returned earlier and never gets here. A null message becomes empty text in
        // both cases that show it.
        return error.ShowType switch
        {
            ShowType.Code => $"<b>{Localizer.GetString(Label.ServerErrorErrorRetryMessage)}</b>\n\n{code}",
            ShowType.Message => error.Message ?? "",
            ShowType.CodeAndMessage => $"<b>{error.Message}</b>\n\n{code}",
            _ => throw new ArgumentOutOfRangeException(nameof(error), error.ShowType, null),
        };
    }
}

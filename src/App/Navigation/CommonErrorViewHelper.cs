/*
 * Sorts an error by its action type into one that is read and done with, or one that takes the
 * user elsewhere. The first kind waits for its dialog and reports CanRecover. The second starts
 * its notice and navigation in the background and reports FatalError. AppErrorHandler uses that
 * result to settle the entries still queued.
 */
namespace Tesmira.Features;

/// <summary>What the user sees of an error, and where it leads.</summary>
public sealed class CommonErrorViewHelper(
    IConfiguration configuration,
    DialogFactory dialogFactory,
    CommonConfiguration commonConfiguration,
    INativeInterfaceOutput nativeInterfaceOutput,
    IScreenService screenService
)
{
    /// <summary>Ends when the user has read the error, or at once when it leads elsewhere.</summary>
    public async Task<ErrorHandleResult> HandleCommonErrorAsync(PumloError error)
    {
        // ForceStop takes the same path as None: a dialog, and no navigation from here.
        if (error.ActionType is ActionType.None or ActionType.ForceStop)
        {
            await ShowErrorDialogAsync(error);
            return ErrorHandleResult.CanRecover;
        }
        // Not awaited, so the result is returned while the notice may still be open.
        HandleFatalErrorAsync(error.ActionType).Forget();
        return ErrorHandleResult.FatalError;
    }

    /// <summary>
    /// An action with no matching case does nothing here, though the caller has already been told
    /// FatalError.
    /// </summary>
    private async Task HandleFatalErrorAsync(ActionType action)
    {
        switch (action)
        {
            case ActionType.Maintenance:
                Close();
                break;
            case ActionType.ForceUpdate:
                // The store opens only after the dialog's task has finished.
                await TellAsync(Localizer.GetString(Label.CommonErrorAndroidAppUpdate), forbidClose: true);
                nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeUrlOpenEvent(commonConfiguration.StoreUrl));
                break;
            // On the download screen itself the guard fails and no case matches, so the user is
            // neither told nor sent there again.
            case ActionType.ForceAssetUpdate when screenService.CurrentScreenName != "AssetDownload":
                await TellAsync(Localizer.GetString(Label.CommonErrorForceAssetUpdate));
                RootNavigator.GetRouter().GoToAssetDownload();
                break;
            case ActionType.RequireApproveAgreement:
                await TellAsync(Localizer.GetString(Label.ServerErrorRequireApproveAgreement));
                Close();
                break;
            case ActionType.CloseByNoSession:
                await TellAsync(Localizer.GetString(Label.CommonLogoutMessage));
                Close();
                break;
        }
    }

    private static void Close() => RootNavigator.GetRouter().GoToVantorCloseState(startFromDownload: true);

    private async Task ShowErrorDialogAsync(PumloError error)
    {
        // Leaves before the host's event as well as the dialog, and keeps LogOnly away from
        // TextOf, which would throw for it.
        if (error.ShowType == ShowType.LogOnly)
            return;
        nativeInterfaceOutput.SendEvent(
            NativeEventUserEventLog.MakeViewItemShowErrorMessage(error.CodeWithPrefix, error.Message, error.ErrorHint.Url)
        );
        await TellAsync(TextOf(error), configuration.DebugMode ? ErrorHintHelper.FormatErrorForDebug(error) : "");
    }

    private Task TellAsync(string text, string details = "", bool forbidClose = false) =>
        dialogFactory.MakeNoticeDialog().ShowDialogAsync(text, details, forbidClose, CancellationToken.None);

    /// <summary>
    /// CodeAndMessage puts the message first, then an empty line, then the prefixed code.
    /// </summary>
    private static string TextOf(PumloError error)
    {
        var code = Localizer.GetString(Label.CommonErrorCodePrefix) + error.CodeWithPrefix;
        return error.ShowType switch
        {
            ShowType.Code => code,
            ShowType.Message => error.Message ?? "",
            ShowType.CodeAndMessage => $"{error.Message}\n\n{code}",
            _ => throw new ArgumentOutOfRangeException(nameof(error), error.ShowType, null),
        };
    }
}

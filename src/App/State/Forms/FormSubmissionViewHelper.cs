namespace Tesmira.Features;

/// <summary>Toasts, dialogs and dates for the windows of forms.</summary>
public sealed class FormSubmissionViewHelper(IDeviceUtil deviceUtil, DialogFactory dialogFactory)
{
    public void ShowToast(string message) => deviceUtil.ShowToast(message, ToastStyle.blue);

    public string FormatEndAt(DateTimeOffset endAt) =>
        $"{Localizer.GetString(Label.FormSubmissionListItemEndAt)}：{deviceUtil.FormatDate(DateUtil.ToIso8601String(endAt), DateFormat.YearMonthDayHourMinute)}";

    /// <summary>Asks whether to leave without sending the answers. True if the user wants that.</summary>
    public async Task<bool> MakeDialogConfirmationToReturnAsync(CancellationToken cancellationToken)
    {
        var dialog = await dialogFactory.MakeSubTextDialogAsync(cancellationToken);
        dialog.SetupButton(Localizer.GetString(Label.CommonLeave), Localizer.GetString(Label.CommonKeepEditing), ButtonHighlight.Left);
        return await dialog.ShowDialogAsync(
            Localizer.GetString(Label.FormSubmissionNoticeNotSubmittedTitle),
            Localizer.GetString(Label.FormSubmissionNoticeNotSubmittedDescription),
            forbidClose: false,
            cancellationToken
        );
    }
}

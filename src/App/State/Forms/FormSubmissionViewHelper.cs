namespace Tesmira.Features;

/// <summary>Toasts, dialogs and dates for the windows of forms.</summary>
public sealed class FormSubmissionViewHelper(IDeviceUtil deviceUtil, DialogFactory dialogFactory)
{
    public void ShowToast(string message) => deviceUtil.ShowToast(message, ToastStyle.blue);

    public string FormatEndAt(DateTimeOffset endAt)
    {
        var date = deviceUtil.FormatDate(DateUtil.ToIso8601String(endAt), DateFormat.YearMonthDayHourMinute);
        return Localizer.GetLabelledValue(Label.FormSubmissionListItemEndAt, date);
    }

    /// <summary>Asks whether to leave without sending the answers. True if the user wants that.</summary>
    public Task<bool> MakeDialogConfirmationToReturnAsync(CancellationToken cancellationToken) =>
        dialogFactory.ConfirmDiscardAsync(
            cancellationToken,
            Label.FormSubmissionNoticeNotSubmittedTitle,
            Label.FormSubmissionNoticeNotSubmittedDescription
        );
}

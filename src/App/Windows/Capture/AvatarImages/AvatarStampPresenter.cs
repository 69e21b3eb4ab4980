/*
 * Runs two stamp exports for one window, started by the base class when the window starts. Both
 * services prepare together, then export one after the other under the same ExporterRoot, and
 * those that succeeded are finished together. The services outlive the window, so its end releases
 * them.
 */
using ExitStatus = Tesmira.Features.StampExportService.ExitStatus;

namespace Tesmira.Features;

/// <summary>
/// Makes the reactions and then the stamps of the look that the user wears, and closes. If the servers have not accepted them, it stays until
/// the user closes it.
/// </summary>
public sealed class AvatarStampPresenter : AvatarImageWindow
{
    /// <summary>
    /// The two shares add up to 1, so half of the reactions shows as 0.1, and half of the stamps as
    /// 0.2 + 0.8 * 0.5 = 0.6.
    /// </summary>
    private const float ReactionStampUploadProgressRatio = 0.2f;
    private const float AvatarStampUploadProgressRatio = 0.8f;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly AvatarStampExportService _stamps;

    [Inject]
    private readonly ReactionStampExportService _reactions;

    protected override (string, string, string) RetryLabels => (Label.AvatarStampUploadRetryDialogMessage, Label.CommonOk, Label.CommonCancel);

    protected override void OnDestroy()
    {
        _reactions.Release();
        _stamps.Release();
    }

    protected override async Task ExportAndUploadAsync(CancellationToken cancel)
    {
        StampExportService[] services = [_reactions, _stamps];
        await Task.WhenAll(services.Select(service => service.PrepareExportAndUploadAsync(_appDataHolder.PumloId, CheckRetry, cancel)));
        // The elements are awaited in turn, and they must keep the order of the services, because
        // Zip pairs them by position below.
        StampExportService.ExportAndUploadResult[] results =
        [
            await _reactions.ExportAndUploadAsync(
                ExporterRoot,
                part => ProgressView.ChangeProgress(ReactionStampUploadProgressRatio * part),
                CheckRetry,
                cancel
            ),
            await _stamps.ExportAndUploadAsync(
                ExporterRoot,
                part => ProgressView.ChangeProgress(ReactionStampUploadProgressRatio + AvatarStampUploadProgressRatio * part),
                CheckRetry,
                cancel
            ),
        ];
        var isIncomplete = results.Any(static result => result.ExitStatus == ExitStatus.TextureExportError);
        // The bar stays where it is when neither export was prepared.
        if (!isIncomplete && results.Any(static result => result.ExitStatus != ExitStatus.Unprepared))
            ProgressView.ChangeProgress(1);

        CanClose = false;
        var finished = await Task.WhenAll(
            from export in services.Zip(results)
            where export.Second.ExitStatus == ExitStatus.Success
            select export.First.FinishUploadAsync(export.Second, CheckRetry, cancel)
        );
        CanClose = true;
        if (isIncomplete)
            await ShowIncompleteNoticeAsync(cancel);
        // All is true for an empty list, so the window also closes when there was nothing to
        // finish.
        if (finished.All(static isFinished => isFinished))
            await CloseAfterDialogsAsync(cancel);
    }
}

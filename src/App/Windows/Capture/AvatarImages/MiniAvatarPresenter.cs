/*
 * Fetches the user's looks and hands their ids to the export service, which reports progress and
 * asks about retries through the base window. The base class starts this once, when the window
 * starts.
 */
namespace Tesmira.Features;

/// <summary>Makes the mini avatar of every look, and closes however that ends.</summary>
public sealed class MiniAvatarPresenter : AvatarImageWindow
{
    [Inject]
    private readonly MiniAvatarExportService _exportService;

    [Inject]
    private readonly AvatarRepository _avatarRepository;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    protected override (string, string, string) RetryLabels =>
        (Label.MiniAvatarCreateModalTextDownloadError, Label.MiniAvatarCreateModalActionOk, Label.MiniAvatarCreateModalActionCancel);

    protected override async Task ExportAndUploadAsync(CancellationToken cancel)
    {
        var looks = await _avatarRepository.FetchUserAvatarsAsync(cancel);
        // The result is only read once the error handler has accepted the response. A refused one
        // skips the export and goes on to the closing step, which waits until the handler's
        // dialogs, if there are any, are gone.
        if (_errorHandler.Accepts(looks) && await ExportAsync(looks.Result.Avatars, cancel) == MiniAvatarExportService.ExitStatus.TextureExportError)
            await ShowIncompleteNoticeAsync(cancel);
        await CloseAfterDialogsAsync(cancel);
    }

    private Task<MiniAvatarExportService.ExitStatus> ExportAsync(IEnumerable<UserAvatar> looks, CancellationToken cancel) =>
        _exportService.ExportAndUploadAsync(
            ExporterRoot,
            [.. looks.Select(static look => look.Id)],
            part => ProgressView.ChangeProgress(part),
            CheckRetry,
            cancel
        );
}

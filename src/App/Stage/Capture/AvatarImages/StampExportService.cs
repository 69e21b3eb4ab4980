/*
 * Exports stamp textures from the user's avatar and uploads them, in steps that a caller runs in
 * order: prepare, export and upload, finish. The abstract base holds this sequence, and two sealed
 * classes supply the parameter bundle, the upload URLs, the orders and the closing call for chat
 * and reaction stamps. Preparing leaves the bundle and avatar in _prepared, while each derived
 * class keeps the server's answer in its own array. Orders search that array at upload time, so a
 * retry can swap in new URLs without rebuilding them. Release drops the prepared data and unloads
 * the bundles.
 */
namespace Tesmira.Features;

/// <summary>Makes the stamps that the server asks for, with the look that the user wears: prepare, export and upload, finish.</summary>
public abstract class StampExportService(AvatarImageStudio studio)
{
    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    /// <summary>
    /// Has a value only if the last preparation that ran to its end gave PrepareSuccess. Exporting
    /// does not clear it, so one preparation can serve several exports until Release.
    /// </summary>
    private (AvatarImageParameterBundle Bundle, UserAvatar Avatar)? _prepared;

    /// <summary>
    /// Both steps share these values. NoUploadRequired comes from the preparation for chat stamps
    /// but from the export for reaction stamps, so a caller has to expect it from either.
    /// </summary>
    public enum ExitStatus
    {
        PrepareSuccess,
        Unprepared,
        Success,
        NoUploadRequired,
        MasterLoadError,
        AvatarLoadError,
        UploadUrlGetError,
        ParameterNotExists,
        TextureExportError,
        TextureUploadError,
    }

    protected AvatarImageStudio Studio => studio;
    protected abstract string Salt { get; }

    /// <summary>
    /// The three loads run side by side. Each Result is read only after WhenAll, so those reads do
    /// not block.
    /// </summary>
    public async Task<ExitStatus> PrepareExportAndUploadAsync(string pumloId, RetryDecision checkRetry, CancellationToken cancellationToken)
    {
        var avatar = studio.CallAsync(cancel => studio.Avatars.GetAvatarAsync(pumloId, cancel), checkRetry, isUserWaiting: true, cancellationToken);
        var bundle = LoadBundleAsync(_unLoader, cancellationToken);
        var urlStatus = FetchUploadUrlsAsync(checkRetry, cancellationToken);
        await Task.WhenAll(avatar, bundle, urlStatus);
        // If several loads fail, the first match in this order is reported: with neither bundle
        // nor avatar, the status is MasterLoadError.
        var status =
            bundle.Result == null ? ExitStatus.MasterLoadError
            : !avatar.Result.Ok ? ExitStatus.AvatarLoadError
            : urlStatus.Result;
        // A failed preparation also clears what an earlier one left, so a later export returns
        // Unprepared instead of using the earlier avatar.
        _prepared = status == ExitStatus.PrepareSuccess ? (bundle.Result!, avatar.Result.Result) : null;
        return status;
    }

    /// <param name="parent">The exporter's parent while it works.</param>
    public async Task<ExportAndUploadResult> ExportAndUploadAsync(
        SceneObject parent,
        Action<float>? progress,
        RetryDecision checkRetry,
        CancellationToken cancellationToken
    )
    {
        if (_prepared is not var (bundle, avatar))
            return new(ExitStatus.Unprepared);
        return await studio.WithExporterAsync<ExportAndUploadResult>(
            parent,
            async exporter =>
            {
                // Has to come before MakeOrders, which chooses the parameters by the exporter's
                // Original.
                await exporter.LoadAvatarAsync(avatar, cancellationToken);
                var orders = MakeOrders(bundle, exporter.Original);
                // The orders depend on the loaded avatar, so an empty job shows up only here.
                // Progress goes straight to 1, because no upload will report any.
                if (GetSkipReason(orders) is { } reason)
                {
                    progress?.Invoke(1);
                    return new(reason);
                }
                // The run's nonce is returned together with the hashes of its uploads, and
                // FinishUploadAsync sends both. RetryAsync lets an upload go on only if the new
                // fetch gives PrepareSuccess, so NoUploadRequired ends the retry as well.
                var run = studio.BeginRun(Salt, RetryAsync);
                return await run.UploadAsync(
                    order => exporter.ExportAsync(order.Parameter, order.Options, cancellationToken),
                    orders,
                    progress,
                    cancellationToken
                ) switch
                {
                    (AvatarImageUploadStatus.Success, var hashes) => new(ExitStatus.Success, run.Nonce, hashes),
                    (AvatarImageUploadStatus.ExportError, _) => new(ExitStatus.TextureExportError),
                    _ => new(ExitStatus.TextureUploadError),
                };
            }
        );

        // Gets new upload URLs for the retry: by the time the user agrees to it, the old ones may have expired.
        async Task<bool> RetryAsync(PumloError error, CancellationToken cancel) =>
            await checkRetry(error, cancel) && await FetchUploadUrlsAsync(checkRetry, cancel) == ExitStatus.PrepareSuccess;
    }

    /// <summary>Tells the server to check the uploads and use them. Returns whether it does.</summary>
    public Task<bool> FinishUploadAsync(ExportAndUploadResult result, RetryDecision checkRetry, CancellationToken cancellationToken) =>
        studio.TryCallAsync(cancel => FinishAsync(result.Nonce, result.Hashes ?? [], cancel), checkRetry, isUserWaiting: true, cancellationToken);

    public void Release()
    {
        // From here on an export returns Unprepared until the next preparation, so none starts
        // with a bundle that the next line unloads.
        _prepared = null;
        _unLoader.UnloadAll();
    }

    /// <summary>
    /// Load through the given unLoader, since Release unloads by way of it. Null is reported as
    /// MasterLoadError.
    /// </summary>
    protected abstract Task<AvatarImageParameterBundle?> LoadBundleAsync(AssetBundleMemoryUnLoader unLoader, CancellationToken cancel);

    /// <summary>Fetches and stores the upload URLs. Orders look them up at each upload.</summary>
    protected abstract Task<ExitStatus> FetchUploadUrlsAsync(RetryDecision checkRetry, CancellationToken cancel);

    protected abstract List<AvatarImageOrder> MakeOrders(AvatarImageParameterBundle bundle, Original original);

    /// <summary>
    /// Null lets the upload start; a status ends the export with that status before a run begins.
    /// </summary>
    protected abstract ExitStatus? GetSkipReason(List<AvatarImageOrder> orders);

    protected abstract Task<APIResponse> FinishAsync(string nonce, IReadOnlyList<AvatarImageHash> hashes, CancellationToken cancel);

    /// <summary>
    /// Only a Success result carries a nonce and hashes. The other statuses keep these defaults.
    /// </summary>
    public sealed record ExportAndUploadResult(ExitStatus ExitStatus, string Nonce = "", IReadOnlyList<AvatarImageHash>? Hashes = null);
}

/// <summary>The stamps of the chat, with lettering in the user's language.</summary>
public sealed class AvatarStampExportService(AvatarImageStudio studio, AvatarStampRepository repository) : StampExportService(studio)
{
    /// <summary>
    /// Replaced as a whole by each successful fetch, also during a retry. A failed fetch leaves it
    /// unchanged.
    /// </summary>
    private AvatarStampUploadParam[] _stamps = [];

    protected override string Salt => Studio.HashKeys.AvatarStamp;

    protected override Task<AvatarImageParameterBundle?> LoadBundleAsync(AssetBundleMemoryUnLoader unLoader, CancellationToken cancel) =>
        MyResources.LoadAvatarStampParameterBundleAsync(unLoader, cancel);

    protected override async Task<ExitStatus> FetchUploadUrlsAsync(RetryDecision checkRetry, CancellationToken cancel)
    {
        var response = await Studio.CallAsync(repository.StartAvatarStampUploadAsync, checkRetry, isUserWaiting: true, cancel);
        if (!response.Ok)
            return ExitStatus.UploadUrlGetError;
        // Other stamp types are dropped before the count, so an answer with two stamps of another
        // type gives NoUploadRequired.
        _stamps = [.. response.Result.Where(static stamp => stamp.StampType is AvatarStampType.Normal or AvatarStampType.Collab)];
        return _stamps.Length == 0 ? ExitStatus.NoUploadRequired : ExitStatus.PrepareSuccess;
    }

    protected override List<AvatarImageOrder> MakeOrders(AvatarImageParameterBundle bundle, Original original)
    {
        var lettering = bundle.GetSupportedTextureNamesByOriginal(original);
        // Stamps without a parameter for this Original get no order. The URL lambda searches
        // _stamps by id, because the stamp captured by the query would still hold the old URLs
        // after a retry. It gives null if the new answer no longer has the stamp.
        return
        [
            .. from stamp in _stamps
            let parameter = bundle.GetParameter(original, stamp.StampMasterId)
            where parameter != null
            let options = new AvatarImageExportOptions(
                Studio.Language,
                lettering.GetValueOrDefault(stamp.StampMasterId),
                FlipVertical: true,
                AvatarLayerOnly: stamp.StampType == AvatarStampType.Collab
            )
            select new AvatarImageOrder(
                stamp.StampMasterId,
                parameter,
                options,
                layer => Array.Find(_stamps, latest => latest.StampMasterId == stamp.StampMasterId)?.GetUploadUrlByLayerType(layer),
                parameter.GetTotalExportTextureCount(true)
            ),
        ];
    }

    /// <summary>
    /// Preparation has already stopped if there were no stamps, so zero orders means that the
    /// bundle had no parameter for them: three stamps asked for and none found gives
    /// ParameterNotExists.
    /// </summary>
    protected override ExitStatus? GetSkipReason(List<AvatarImageOrder> orders) => orders.Count == 0 ? ExitStatus.ParameterNotExists : null;

    protected override Task<APIResponse> FinishAsync(string nonce, IReadOnlyList<AvatarImageHash> hashes, CancellationToken cancel) =>
        repository.FinishAvatarStampUploadAsync(nonce, hashes, cancel);
}

/// <summary>The stamps with which users react to a message.</summary>
public sealed class ReactionStampExportService(AvatarImageStudio studio, ReactionStampRepository repository) : StampExportService(studio)
{
    private ReactionStampUploadUrl[] _urls = [];

    protected override string Salt => Studio.HashKeys.ReactionStamp;

    protected override Task<AvatarImageParameterBundle?> LoadBundleAsync(AssetBundleMemoryUnLoader unLoader, CancellationToken cancel) =>
        MyResources.LoadReactionStampParameterBundleAsync(unLoader, cancel);

    protected override async Task<ExitStatus> FetchUploadUrlsAsync(RetryDecision checkRetry, CancellationToken cancel)
    {
        var response = await Studio.CallAsync(repository.StartReactionStampUploadAsync, checkRetry, isUserWaiting: true, cancel);
        // A failure empties the array too. An answer without reactions still counts as
        // PrepareSuccess and is left to GetSkipReason.
        _urls = response.Ok ? response.Result : [];
        return response.Ok ? ExitStatus.PrepareSuccess : ExitStatus.UploadUrlGetError;
    }

    /// <summary>Only the reactions that the server asks for: it may know fewer than the content has.</summary>
    protected override List<AvatarImageOrder> MakeOrders(AvatarImageParameterBundle bundle, Original original) =>
        [
            .. from parameter in bundle.GetParameters(original)
            where Array.Exists(_urls, url => url.ReactionMasterId == parameter.GetId())
            select new AvatarImageOrder(
                parameter.GetId(),
                parameter,
                new(Studio.Language, FlipVertical: true),
                _ => Array.Find(_urls, url => url.ReactionMasterId == parameter.GetId())?.UploadUrl
            ),
        ];

    /// <summary>
    /// Judges by the server's answer and not by the orders: an empty answer has passed the
    /// preparation and is caught here.
    /// </summary>
    protected override ExitStatus? GetSkipReason(List<AvatarImageOrder> orders) => _urls.Length == 0 ? ExitStatus.NoUploadRequired : null;

    protected override Task<APIResponse> FinishAsync(string nonce, IReadOnlyList<AvatarImageHash> hashes, CancellationToken cancel) =>
        repository.FinishReactionStampUploadAsync(nonce, hashes, cancel);
}

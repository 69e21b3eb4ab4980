namespace Tesmira.Core;

/// <summary>The downloaded content as a whole.</summary>
public sealed class AssetRepository
{
    /// <summary>The version of the content that this run uses; empty until the gateway has named one.</summary>
    public static string AssetVersion => App.Bundles.Source?.Version ?? "";

    /// <summary>Removes all downloaded lists and bundles.</summary>
    public async Task<APIResponse> ClearCacheAsync(IProgress<double>? progress, CancellationToken cancellationToken)
    {
        try
        {
            await App.Bundles.ClearAsync(progress, cancellationToken);
            return APIResponse.Success;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            var text = Localizer.GetString(Label.AssetFailAssetClear);
            return APIResponse.FromError(
                ErrorHandler.MakePumloError(
                    ClientErrorCode.AssetClearError,
                    text,
                    $"error:{error.GetType().Name} reason:{error.Message}",
                    ShowType.Message
                )
            );
        }
    }
}

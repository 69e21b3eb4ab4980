namespace Tesmira.Features;

/// <summary>Loads what lives need from the bundles.</summary>
public static class LiveResources
{
    extension(MyResources)
    {
        /// <param name="type">Number of the pose or game image; the result is null if it does not exist.</param>
        /// <param name="unLoader">Keeps the asset in memory.</param>
        /// <param name="cancellationToken">Ends the wait.</param>
        public static Task<LiveResultsImageTypeParameter?> LoadLiveResultsImageParameter(
            int type,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            MyResources.LoadAssetBundleAsync<LiveResultsImageTypeParameter>(
                $"{MyResources.Root}Parameters/LiveResultsImageType/LiveResultsImageType{type:0000}.asset",
                unLoader,
                cancellationToken
            );

        /// <inheritdoc cref="LoadLiveResultsImageParameter"/>
        public static Task<LiveGameImageTypeParameter?> LoadLiveGameImageParameter(
            int type,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            MyResources.LoadAssetBundleAsync<LiveGameImageTypeParameter>(
                $"{MyResources.Root}Parameters/LiveGameImageType/LiveGameImageType{type:0000}.asset",
                unLoader,
                cancellationToken
            );
    }
}

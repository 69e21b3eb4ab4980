using System.Globalization;
using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>Animations by their ids, and poses by their names.</summary>
public static class AnimationResources
{
    private const string Parameters = MyResources.Root + "Parameters/Animation/";

    extension(MyResources)
    {
        /// <summary>A movement of the whole avatar. It stays in memory.</summary>
        public static Task<AnimationParameter?> LoadBaseAnimationAsync(int id, CancellationToken cancellationToken) =>
            LoadAsync($"BaseAnimation{id:0000000}", MyResources.FixedUnLoader, cancellationToken);

        /// <summary>An emote on top of whatever the avatar is doing.</summary>
        public static Task<AnimationParameter?> LoadGestureAnimationAsync(
            int id,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => LoadAsync($"GestureAnimation{id:0000000}", unLoader, cancellationToken);

        /// <summary>An emote that takes the whole body.</summary>
        public static Task<AvatarSequenceAnimationParameter?> LoadWholeEmoteAnimationAsync(
            int id,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            MyResources.LoadAssetBundleAsync<AvatarSequenceAnimationParameter>(
                $"{MyResources.Root}Parameters/SequenceAnimation/WholeEmoteAnimation{id:0000000}.asset",
                unLoader,
                cancellationToken
            );

        /// <summary>The id in the name of a gesture, or -1.</summary>
        public static int ParseGestureAnimationId(string gestureAnimationName) =>
            int.TryParse(gestureAnimationName.Replace("GestureAnimation", ""), CultureInfo.InvariantCulture, out var id) ? id : -1;

        public static Task<PoseMasterParameter?> LoadPoseParamMasterAsync(AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            MyResources.LoadAssetBundleAsync<PoseMasterParameter>(
                $"{MyResources.Root}Parameters/Pose/PoseParamMaster.asset",
                unLoader,
                cancellationToken
            );

        /// <summary>Null without a name, and for a token that is already cancelled.</summary>
        /// <param name="name">Ends with the body for which it is made.</param>
        /// <param name="unLoader">Keeps it in memory.</param>
        /// <param name="cancellationToken">Ends the wait.</param>
        public static Task<DevPoseParameter?> LoadPoseAsync(string name, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            name == "" || cancellationToken.IsCancellationRequested
                ? Task.FromResult<DevPoseParameter?>(null)
                : MyResources.LoadAssetBundleAsync<DevPoseParameter>(
                    $"{MyResources.Root}Parameters/Pose/{OriginalUtil.EstimateAll([name])}/Pose/{name}.asset",
                    unLoader,
                    cancellationToken
                );
    }

    private static Task<AnimationParameter?> LoadAsync(string name, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
        MyResources.LoadAssetBundleAsync<AnimationParameter>($"{Parameters}{name}.asset", unLoader, cancellationToken);
}

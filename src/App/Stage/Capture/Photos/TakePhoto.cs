namespace Tesmira.Features;

/// <summary>
/// Takes photos of the avatars on stage. An avatar is posed and put back between two frames, so nobody sees it move and no
/// failure can leave it posed. Photos belong to the caller.
/// </summary>
public sealed class TakePhoto(PhotographyService photographyService, CollabHelperService collabHelperService)
{
    [Inject]
    private readonly RoomService _roomService;

    private const string PhotoCameraName = "PhotoCamera";
    private const float FieldOfView = 30;
    private const int ProfileSize = 1024;
    private const int FramesBeforeFullBody = 3;
    private const float RetrySeconds = 0.5f;

    /// <summary>The expression on photos: a neutral face looks empty in a still picture.</summary>
    private static readonly Dictionary<string, float> Smile = MakeSmile();

    private static readonly PhotoParameter FullBody = new()
    {
        CameraPosition = new Vector3(0, 0.95f, 3.9f),
        ResolutionWidth = 590,
        ResolutionHeight = 894,
    };

    /// <summary>The user's own avatar, turned to the front.</summary>
    public Task<ImageTexture?> TakePhotoAsync(IPhotoParameter? parameter, TakePhotoTarget target, CancellationToken cancellationToken) =>
        TakePhotoAsync("", parameter, target, cancellationToken);

    /// <summary>The user's own avatar from head to foot, with its background. Tries again until there is one, as the avatar may load late.</summary>
    public async Task<ImageTexture> TakeFullBodyPhotoAsync(CancellationToken cancellationToken)
    {
        for (var frame = 0; frame < FramesBeforeFullBody; frame++)
            await App.Frame.Next(cancellationToken);
        while (true)
        {
            if (await TakePhotoAsync(FullBody, TakePhotoTarget.All, cancellationToken) is { } photo)
                return photo;
            await App.Frame.Delay(RetrySeconds, cancellationToken);
        }
    }

    /// <summary>The user's own avatar before a plain colour, which may be transparent.</summary>
    public Task<ImageTexture?> TakePhotoAsync(
        IPhotoParameter parameter,
        Color background,
        bool resetAvatarRotation,
        CancellationToken cancellationToken
    ) => TakeAsync("", parameter, background, TakePhotoTarget.Avatar, resetAvatarRotation, cancellationToken);

    public Task<ImageTexture?> TakePhotoAsync(string? pumloId, IPhotoParameter? parameter, CancellationToken cancellationToken) =>
        TakePhotoAsync(pumloId, parameter, TakePhotoTarget.Avatar, cancellationToken);

    public Task<ImageTexture?> TakePhotoAsync(
        string? pumloId,
        IPhotoParameter? parameter,
        TakePhotoTarget target,
        CancellationToken cancellationToken
    ) => TakePhotoAsync(pumloId, parameter, target, resetAvatarRotation: true, cancellationToken);

    /// <param name="pumloId">Empty for the user's own avatar.</param>
    /// <param name="resetAvatarRotation">Turns the avatar to the front.</param>
    public Task<ImageTexture?> TakePhotoAsync(
        string? pumloId,
        IPhotoParameter? parameter,
        TakePhotoTarget target,
        bool resetAvatarRotation,
        CancellationToken cancellationToken
    )
    {
        var background = target == TakePhotoTarget.All && App.Scene.MainCamera is { } main ? main.Background : Color.Clear;
        return TakeAsync(pumloId, parameter, background, target, resetAvatarRotation, cancellationToken);
    }

    /// <summary>The photo of a player that a live game shows.</summary>
    public async Task<ImageTexture?> TakeForLiveGame(string pumloId, int imageType, CancellationToken cancellationToken)
    {
        using var unLoader = new AssetBundleMemoryUnLoader();
        var parameter = await MyResources.LoadLiveGameImageParameter(imageType, unLoader, cancellationToken);
        return await TakePhotoAsync(pumloId, parameter, cancellationToken);
    }

    /// <summary>What the user sees in a square of the screen.</summary>
    /// <param name="viewfinder">In pixels of the screen, in the middle of its width.</param>
    public async Task<ImageTexture?> TakePhotoForProfileAsync(Rect viewfinder, CancellationToken cancellationToken)
    {
        if ((_roomService.IsRoomInitialized.Value ? _roomService.RoomCamera : App.Scene.MainCamera) is not { } camera)
            return null;
        await OpenEyes.WaitAsync(cancellationToken);
        // A camera's field of view is vertical and the same at every width, so only the square's width has to be drawn.
        var scale = ProfileSize / viewfinder.Width;
        var frame = (ProfileSize, (int)(App.Screen.Height * scale));
        var offset = (int)(viewfinder.Y * scale);
        return await photographyService.TakeSquarePhotoAsync(camera, LayerValue.PauseLayer, null, frame, offset, cancellationToken);
    }

    internal static ImageTexture? Take(
        AvatarModerator avatar,
        IPhotoParameter parameter,
        Color background,
        bool resetAvatarRotation,
        TakePhotoTarget target = TakePhotoTarget.Avatar
    )
    {
        if (avatar.CharacterView is not { } character)
            return null;
        // In a room or a world this avatar is hidden, because another one represents the user there.
        var wasVisible = avatar.Loader.IsVisible;
        avatar.SetVisibility(true);
        if (!character.Transform.ActiveInScene)
        {
            avatar.SetVisibility(wasVisible);
            return null;
        }
        var before = character.Transform.SelfAndBelow().Select(bone => (Bone: bone, bone.LocalPosition, bone.LocalRotation)).ToArray();
        var camera = new SceneObject(PhotoCameraName, avatar.Owner).Add<Camera>();
        // Photos show the user's look without gifts.
        using var ownHat = (character as CharacterView)?.WearOwnHat();
        using var whiteLight = target == TakePhotoTarget.Avatar ? PartyParroter.Pause() : null;
        try
        {
            Pose(avatar.Controller, character, parameter, resetAvatarRotation);
            camera.Enabled = false;
            camera.FieldOfView = FieldOfView;
            camera.Clear = CameraClear.Color;
            camera.Background = background;
            camera.LayerSet = 1u << LayerValue.PauseLayer | (target == TakePhotoTarget.All ? 1u << LayerValue.BackgroundLayer : 0);
            camera.Owner.LocalPosition = parameter.CameraPosition;
            camera.Owner.LocalAngles = new Vector3(0, 180, 0);
            if (parameter.FocusOnHeadY && character.GetTransform(Bone.Head) is { } head)
            {
                var y = head.Position.Y - avatar.Owner.Position.Y + parameter.OffsetFocusingOnHeadY;
                camera.Owner.LocalPosition = parameter.CameraPosition with { Y = y };
                camera.BackAwayFromHeadwear(character);
            }
            return PhotographyService.Take(
                camera,
                LayerValue.PauseLayer,
                character.Transform,
                (parameter.ResolutionWidth, parameter.ResolutionHeight)
            );
        }
        finally
        {
            camera.Owner.DestroyNow();
            foreach (var (bone, position, rotation) in before)
            {
                bone.LocalPosition = position;
                bone.LocalRotation = rotation;
            }
            character.WarmUpDynamics();
            avatar.SetVisibility(wasVisible);
        }
    }

    private async Task<ImageTexture?> TakeAsync(
        string? pumloId,
        IPhotoParameter? parameter,
        Color background,
        TakePhotoTarget target,
        bool resetAvatarRotation,
        CancellationToken cancellationToken
    )
    {
        if (parameter is null || Find(pumloId) is not { } avatar)
            return null;
        using var hold = await avatar.LockAsync(cancellationToken);
        await App.Frame.Yield(Stage.EndOfFrame, cancellationToken);
        return Take(avatar, parameter, background, resetAvatarRotation, target);
    }

    private AvatarModerator? Find(string? pumloId) =>
        !string.IsNullOrEmpty(pumloId) && collabHelperService.CollabHelper is { } helper
            ? helper.GetAvatarLayout().GetByPumloId(pumloId)?.Moderator
            : App.Scene.GetAll<AvatarModerator>().FirstOrDefault(avatar => avatar.AvatarType == AvatarType.Local);

    private static void Pose(AvatarController controller, ICharacterView character, IPhotoParameter parameter, bool resetAvatarRotation)
    {
        character.Transform.LocalPosition = Vector3.Zero;
        if (resetAvatarRotation)
            character.Transform.LocalRotation = Quaternion.Identity;
        controller.ShowExpression(Smile);
        var pose = character.Original == Original.F001 ? parameter.PoseF : parameter.PoseM;
        // On another body the positions of a pose's bones would stretch the limbs; rotations suit all.
        if (pose != null)
            pose.LoadToAvatar(character.GetSkeleton(), excludePosition: OriginalUtil.Estimate(pose.Name) != character.Original);
        else
            controller.Reset();
        controller.ApplyHeelSoleDirect();
        SpringBoneUtil.ForceCalmDownSpringBone(character.Transform);
    }

    private static Dictionary<string, float> MakeSmile()
    {
        var face = BlendShapeLocation.DictionaryZero();
        face["mouthSmile_L"] = 0.8f;
        face["mouthSmile_R"] = 0.8f;
        return face;
    }
}

public enum TakePhotoTarget
{
    /// <summary>The avatar alone, on a transparent background.</summary>
    Avatar,

    /// <summary>The avatar with its background.</summary>
    All,
}

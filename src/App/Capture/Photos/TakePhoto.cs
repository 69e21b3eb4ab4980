namespace Tesmira.Features;

/// <summary>
/// Takes pictures of the user's avatar on stage. It takes up its pose between two pictures of the screen and is back before the next
/// one, so nobody sees it move.
/// </summary>
public sealed class TakePhoto
{
    private const string PhotoCameraName = "PhotoCamera";
    private const float FieldOfView = 30;

    /// <summary>Drawn this much larger and then made smaller: outlines are finer than the pixels of a small picture.</summary>
    private const int Finer = 2;
    private static readonly Dictionary<string, float> Smile = MakeSmile();

    /// <summary>The photo, which belongs to the caller; null when no avatar is to be seen.</summary>
    /// <param name="parameter">Pose and camera.</param>
    /// <param name="background">What is behind the avatar; transparent where nothing is wanted.</param>
    /// <param name="resetAvatarRotation">Turns the avatar to the front.</param>
    /// <param name="cancellationToken">Ends the wait for an avatar that is being loaded.</param>
    public async Task<ImageTexture?> TakePhotoAsync(
        IPhotoParameter parameter,
        Color background,
        bool resetAvatarRotation,
        CancellationToken cancellationToken,
        TakePhotoTarget target = TakePhotoTarget.Avatar
    )
    {
        var avatar = App.Scene.GetAll<AvatarModerator>().First(avatar => avatar.AvatarType == AvatarType.Local);
        await avatar.WaitLoadAsync(cancellationToken);
        await App.Frame.Yield(Stage.EndOfFrame, cancellationToken);
        return Take(avatar, parameter, background, resetAvatarRotation, target);
    }

    /// <summary>The avatar turned to the front, alone or before its background.</summary>
    public Task<ImageTexture?> TakePhotoAsync(IPhotoParameter parameter, TakePhotoTarget target, CancellationToken cancellationToken) =>
        TakePhotoAsync(parameter, target == TakePhotoTarget.All ? Color.White : default, resetAvatarRotation: true, cancellationToken, target);

    internal static ImageTexture? Take(
        AvatarModerator avatar,
        IPhotoParameter parameter,
        Color background,
        bool resetAvatarRotation,
        TakePhotoTarget target = TakePhotoTarget.Avatar
    )
    {
        if (avatar.CharacterView is not { Transform.ActiveInScene: true } character)
            return null;
        var before = character.Transform.SelfAndBelow().Select(bone => (Bone: bone, bone.LocalPosition, bone.LocalRotation)).ToArray();
        try
        {
            Pose(avatar.Controller, character, parameter, resetAvatarRotation);
            return Draw(avatar.Owner, character, parameter, background, target);
        }
        finally
        {
            foreach (var (bone, position, rotation) in before)
                (bone.LocalPosition, bone.LocalRotation) = (position, rotation);
            character.WarmUpDynamics();
        }
    }

    private static void Pose(AvatarController controller, ICharacterView character, IPhotoParameter parameter, bool resetAvatarRotation)
    {
        character.Transform.LocalPosition = Vector3.Zero;
        if (resetAvatarRotation)
            character.Transform.LocalRotation = Quaternion.Identity;
        var pose = character.Original == Original.F001 ? parameter.PoseF : parameter.PoseM;
        if (pose != null)
            pose.LoadToAvatar(character.GetSkeleton());
        controller.ApplyHeelSoleDirect();
        controller.ShowExpression(Smile);
        SpringBoneUtil.ForceCalmDownSpringBone(character.Transform);
    }

    private static ImageTexture Draw(SceneObject place, ICharacterView character, IPhotoParameter parameter, Color background, TakePhotoTarget target)
    {
        var camera = new SceneObject(PhotoCameraName, place).Add<Camera>();
        (camera.Enabled, camera.FieldOfView, camera.LayerSet) = (false, FieldOfView, 1u << LayerValue.HostAvatarLayer);
        if (target == TakePhotoTarget.All)
            camera.LayerSet |= 1u << LayerValue.BackgroundLayer;
        (camera.Clear, camera.Background) = (CameraClear.Color, background);
        var position = parameter.CameraPosition;
        if (parameter.FocusOnHeadY && character.GetTransform(Bone.Head) is { } head)
            position.Y = head.Position.Y - place.Position.Y + parameter.OffsetFocusingOnHeadY;
        (camera.Owner.LocalPosition, camera.Owner.LocalAngles) = (position, new Vector3(0, 180, 0));

        var photo = new ImageTexture(parameter.ResolutionWidth, parameter.ResolutionHeight);
        var large = RenderTarget.Borrow(photo.Width * Finer, photo.Height * Finer, depthBits: 24);
        var small = RenderTarget.Borrow(photo.Width, photo.Height);
        App.Graphics.Draw(camera, large);
        App.Graphics.Draw(large, small);
        photo.ReadFrom(small, new Rect(0, 0, photo.Width, photo.Height));
        large.Return();
        small.Return();
        camera.Owner.DestroyNow();
        return photo;
    }

    private static Dictionary<string, float> MakeSmile()
    {
        var face = BlendShapeLocation.DictionaryZero();
        face["mouthSmile_L"] = face["mouthSmile_R"] = 0.8f;
        return face;
    }
}

public enum TakePhotoTarget
{
    Avatar,

    /// <summary>With the background.</summary>
    All,
}

/*
 * Builds a complete avatar out of XML assets written to a temporary folder, so that tests need no
 * real content. The constructor writes the body, controller, avatar and clip files, starts a
 * TestApp with that folder as its asset root, loads the avatar and wraps it in an AvatarAnimator
 * and an AvatarPose. Tests then move time on with Seconds or Finish and read bones by name.
 * Dispose ends the app and removes the folder.
 */
using Engine;

namespace Tesmira.Avatars;

/// <summary>A small avatar with a skeleton, a controller and clips of its own, in an app of its own.</summary>
public sealed class TestAvatar : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("avatar-tests-").FullName;
    private readonly TestApp _app;

    public TestAvatar()
    {
        Write("HumanBody", $"<HumanBody><Bones>{Bones("LeftUpperArm:LeftArm RightUpperArm:RightArm Hips:Hips Head:Head")}</Bones></HumanBody>");
        Write(
            "Controller",
            $"<AnimatorController>{Parameters()}{string.Concat(Enum.GetValues<AvatarAnimationLayer>().Select(Layer))}</AnimatorController>"
        );
        Write("Avatar", Template);
        // The names carry ten times the length, Clip5, Clip10 and Clip20, so they hold no decimal
        // separator. Animation builds the same names, and another length has no file.
        foreach (var seconds in new[] { 0.5f, 1, 2 })
            Write($"Clip{seconds * 10}", Clip(seconds));
        // The files are written first and the app is started next, because the load below goes
        // through App.Assets and reads from that folder.
        _app = TestApp.Start(new AppOptions { AssetRoots = [_folder], ComponentAssemblies = [typeof(AvatarPose).Assembly] });
        // The extra object above the root gives it a parent, which a tween can move.
        Root = App.Assets.Load<ObjectTemplate>("Avatar")!.Create(new SceneObject("Place"));
        Animator = new AvatarAnimator(Root.Require<Animator>());
        Pose = new AvatarPose(Root.Require<CharacterSkeleton>(), Original.F001);
    }

    public SceneObject Root { get; }
    public AvatarAnimator Animator { get; }
    public AvatarPose Pose { get; }

    /// <summary>
    /// Hips at 0.8 put the toes at height 0, since a leg goes down by 0.4, 0.35 and 0.05. Slots and
    /// objects have the same names, so one name serves for both.
    /// </summary>
    private static string Template =>
        $"""
            <Object name="Avatar">
              <Animator controller="Controller" body="HumanBody" />
              <BodySizeChanger />
              <CharacterSkeleton>
                <SlotList>{string.Concat("Hips Spine Spine1 Neck Head LeftArm RightArm LeftForeArm RightForeArm LeftUpLeg RightUpLeg LeftLeg RightLeg LeftFoot RightFoot LeftToeBase RightToeBase"
                .Split(' ').Select(name => $"<Item name='{name}' tf='{name}' />"))}</SlotList>
              </CharacterSkeleton>
              <Object name="Hips" at="0 0.8 0">
                <Object name="Spine"><Object name="Spine1" at="0 0.3 0">
                  <Object name="Neck" at="0 0.2 0"><Object name="Head" at="0 0.1 0" /></Object>
                  <Object name="LeftArm"><Object name="LeftForeArm" /></Object>  <Object name="RightArm"><Object name="RightForeArm" /></Object>
                </Object></Object>
                {Leg("Left")}
                {Leg("Right")}
              </Object>
            </Object>
            """;

    /// <summary>An animation that lifts the hips to 2 metres and turns both arms by 40 degrees.</summary>
    /// <param name="seconds">0.5, 1 or 2.</param>
    public static AnimationParameter Animation(AvatarAnimationLayer layer, float seconds = 1, bool isLoop = false, bool isReverse = false) =>
        new()
        {
            CommonAnimation = App.Assets.Load<AnimationClip>($"Clip{seconds * 10}")!.Copy(),
            TargetLayer = layer,
            IsLoop = isLoop,
            IsReverse = isReverse,
        };

    public SceneObject Bone(string name) => Root.Find(name)!;

    public void Seconds(float seconds) => _app.Seconds(seconds);

    public T Finish<T>(Task<T> task) => _app.Finish(task);

    public void Dispose()
    {
        // The app is shut down before its asset folder is deleted from under it.
        _app.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    private void Write(string name, string xml) => File.WriteAllText(Path.Combine(_folder, name + ".xml"), xml);

    /// <summary>
    /// Invariant formatting keeps 0.5 from becoming 0,5 under another culture. The single key at
    /// time 0 holds its values for the whole clip.
    /// </summary>
    private static string Clip(float seconds) =>
        FormattableString.Invariant(
            $"""
            <AnimationClip length="{seconds}">
              <Track object="Hips" member="Position" keys="0:0,2,0" />
              <Track object="LeftArm" member="Angles" keys="0:40,0,0" />  <Track object="RightArm" member="Angles" keys="0:40,0,0" />
            </AnimationClip>
            """
        );

    /// <summary>
    /// A pair is the human bone, a colon and the object's name, so LeftUpperArm:LeftArm maps the
    /// first to the second.
    /// </summary>
    private static string Bones(string pairs) =>
        string.Concat(pairs.Split(' ').Select(pair => pair.Split(':')).Select(pair => $"<Item bone='{pair[0]}' name='{pair[1]}' />"));

    private static string Leg(string side) =>
        $"<Object name='{side}UpLeg'><Object name='{side}Leg' at='0 -0.4 0'><Object name='{side}Foot' at='0 -0.35 0'><Object name='{side}ToeBase' at='0 -0.05 0.1' /></Object></Object></Object>";

    /// <summary>
    /// A layer gets an integer parameter of its own name, which the transitions in Layer compare
    /// with a state's number.
    /// </summary>
    private static string Parameters() =>
        "<Float name='SpeedMultiplier' value='1' />" + string.Concat(Enum.GetNames<AvatarAnimationLayer>().Select(name => $"<Int name='{name}' />"));

    private static string Layer(AvatarAnimationLayer layer)
    {
        // The position in the array is the number that selects the state. An empty name leaves
        // number 1 without a state, so that Base stays at 2, as Gift does on the other layers.
        string[] states = layer switch
        {
            AvatarAnimationLayer.Base => ["Standby", "", "Base"],
            AvatarAnimationLayer.WrappedBase => ["Idle", "", "Base"],
            _ => ["Idle", "Gesture", "Gift"],
        };
        var mask = layer switch
        {
            AvatarAnimationLayer.LeftArm => "LeftArm",
            AvatarAnimationLayer.RightArm => "RightArm",
            _ => "",
        };
        // The 0.2 seconds are the blend time that tests count on when they look at the bones half
        // way.
        var inside = states.Select(
            (state, number) =>
                state == ""
                    ? ""
                    : $"<State name='{state}' clip='{layer}{state}' speed='SpeedMultiplier' /><Transition to='{state}' when='{layer} = {number}' seconds='0.2' />"
        );
        return $"<Layer name='{layer}' weight='0' mask='{mask}'>{string.Concat(inside)}</Layer>";
    }
}

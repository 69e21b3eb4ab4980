using Engine;

namespace Tesmira.Features;

/// <summary>A place on stage for a signed-in user, with the real content.</summary>
internal sealed class TestStage : IDisposable
{
    private readonly SignedInUser _user = new();
    private readonly Container _container = new();

    public TestStage()
    {
        _container.Bind<IAvatarRepository>().ToInstance(_user.Avatars);
        _container.Bind<UserAvatarService>().ToInstance(_user.Looks);
        _container.Bind<PartsMasterService>().ToInstance(_user.PartsMaster);
        _container.Bind<AppDataHolder>().ToInstance(_user.Holder);
        _container.Bind<ErrorHandler>().Single();
        _container.Bind<AvatarService>().Single();
        _container.Bind<AvatarLoadConfig>().Single();
        _container.Bind<VrmCharacterViewFactory>().ToInstance(new VrmCharacterViewFactory(new DebugPerformanceConfig()));
        _container.Bind<CharacterViewFactory>().ToInstance(new CharacterViewFactory(new DebugPerformanceConfig()));
        _user.Looks.Initialize();
        Avatar = _container.Instantiate(Engine.App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Avatar")!).Require<AvatarModerator>();
    }

    public TestApp App => _user.App;
    public AvatarModerator Avatar { get; }

    /// <summary>How many characters the scene holds, whether they are on show or not.</summary>
    public static int Characters => Engine.App.Scene.GetAll<CharacterView>(inactiveToo: true).Count();

    public static UserAvatar LookOf(Original body) => ClosetUtil.GetDefaultByOriginal(body)[0];

    public void Dispose()
    {
        _container.Dispose();
        _user.Dispose();
    }
}

/// <summary>Somebody behind an avatar who does what a test says.</summary>
internal sealed class TestSource : IAvatarSource
{
    public ReactiveProperty<float> Rotation { get; } = new();
    public ReactiveProperty<SimpleFaceMotion> Face { get; } = new();
    public Subject<UserAvatarOrParts> Looks { get; } = new();
    public Subject<FullMotion?> Body { get; } = new();

    public ReadOnlyReactiveProperty<float> AvatarRotationY => Rotation;
    public ReadOnlyReactiveProperty<SimpleFaceMotion> FaceMotion => Face;
    public Observable<FullMotion?> FullMotion => Body;

    public Observable<UserAvatarOrParts> OnReloadAvatar() => Looks;

    public void ResetParameter() { }

    public void ResetRotation() => Rotation.Value = 0;
}

/*
 * Gives avatar tests their common surroundings. TestStage owns a signed-in TestView and one
 * avatar, and runs the app until looks and emotes have loaded. TestSource is handed to the avatar
 * through SetSource, after which a test moves it by setting values or sending events. OwnAvatars
 * answers as an avatar manager that knows one avatar or none.
 */
using Engine;

namespace Tesmira.Features;

/// <summary>A place on stage for a signed-in user, with the real content.</summary>
internal sealed class TestStage : IDisposable
{
    public TestStage()
    {
        View = TestView.SignIn();
        View.Get<UserAvatarService>().Initialize();
        Avatar = View.Get<AvatarModerator.Factory>().Create();
    }

    public TestView View { get; }
    public TestApp App => View.App;
    public AvatarModerator Avatar { get; }

    /// <summary>How many characters the scene holds, whether they are visible or not.</summary>
    public static int Characters => Engine.App.Scene.GetAll<CharacterView>(inactiveToo: true).Count();

    /// <summary>
    /// Takes the first default look, so the body must have at least one.
    /// </summary>
    public static UserAvatar LookOf(Original body) => ClosetUtil.GetDefaultByOriginal(body)[0];

    /// <summary>
    /// Returns only when the look has loaded, so a caller can go straight to the bones.
    /// </summary>
    public void Wear(Original body) => App.Finish(Avatar.ReloadAvatarDirectAsync(LookOf(body), default));

    /// <summary>
    /// The null-forgiving mark checks nothing, so the item has to be one for which a container can
    /// be created.
    /// </summary>
    public PlayAvatarEmoteParameter EmoteOf(int item) =>
        new(App.Finish(View.Get<AvatarEmoteService>().CreateAvatarEmoteContainerAsync(new SelectedAvatarEmote(0, item, "any"), default))!);

    public void Dispose() => View.Dispose();
}

/// <summary>Somebody behind an avatar who does what a test says.</summary>
internal sealed class TestSource : IAvatarSource
{
    public ReactiveProperty<float> Rotation { get; } = new();
    public ReactiveProperty<SimpleFaceMotion> Face { get; } = new();
    /// <summary>
    /// A subject keeps nothing: a look sent before the avatar has subscribed is lost, unlike the
    /// values in the reactive properties.
    /// </summary>
    public Subject<UserAvatarOrParts> Looks { get; } = new();
    public ReactiveProperty<FullMotion?> Body { get; } = new();
    public ReactiveProperty<bool> HasBody { get; } = new();
    public Subject<PlayAvatarEmoteParameter> Emotes { get; } = new();

    /// <summary>
    /// The same object under a read-only type, so a value set on Rotation reaches subscribers
    /// directly.
    /// </summary>
    public ReadOnlyReactiveProperty<float> AvatarRotationY => Rotation;
    public ReadOnlyReactiveProperty<SimpleFaceMotion> FaceMotion => Face;
    public ReadOnlyReactiveProperty<FullMotion?> FullMotion => Body;
    public ReadOnlyReactiveProperty<bool> IsFullMotion => HasBody;
    /// <summary>
    /// Stays null, as IsVrik stays false, because neither has a settable twin. Tests of inverse
    /// kinematics pass their motion to the controller instead.
    /// </summary>
    public ReadOnlyReactiveProperty<FullIKMotion?> FullIKMotion { get; } = new ReactiveProperty<FullIKMotion?>();
    public ReadOnlyReactiveProperty<bool> IsVrik { get; } = new ReactiveProperty<bool>();
    public bool IsLocalSource => true;

    public Observable<PlayAvatarEmoteParameter> OnPlayAvatarEmote() => Emotes;

    public Observable<UserAvatarOrParts> OnReloadAvatar() => Looks;

    /// <summary>
    /// Leaves what a test has set, while ResetRotation does turn the avatar back to 0.
    /// </summary>
    public void ResetParameter() { }

    public void ResetRotation() => Rotation.Value = 0;
}

/// <summary>A world with the owner's avatar, or one to which nobody has come yet.</summary>
internal sealed class OwnAvatars(AvatarModerator? ofOwner = null) : IAvatarManager
{
    public bool IsDisposed { get; private set; }
    public bool IsActive => true;
    public bool ShouldHideLocalAvatar => true;
    public bool DisableDefaultAvatarSystem => true;
    public Observable<string> OnUpdated => Observable.Empty<string>();
    public Observable<AvatarModerator> OnAvatarAdded => Observable.Empty<AvatarModerator>();

    public IEnumerable<AvatarModerator> GetAvatars() => ofOwner != null ? [ofOwner] : [];

    /// <summary>
    /// The id is ignored: whoever is asked for, the answer is the owner's avatar, or null without
    /// one.
    /// </summary>
    public AvatarModerator? FindAvatar(string pumloId) => ofOwner;

    public void Dispose() => IsDisposed = true;
}

namespace Tesmira.Features;

/// <summary>Two tabs to choose between booth and room for the profile photo, when the host has opened the photo window directly.</summary>
public sealed class PhotoPlaceSwitch : Component
{
    [Authored]
    private readonly SceneObject _locationSwitchButtonLayer;

    [Authored]
    private readonly Toggle _takeInBoothButton;

    [Authored]
    private readonly Toggle _takeInRoomButton;

    [Authored]
    private readonly Button _shutterButton;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly AbstractPresenterFactory _windows;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    protected override void OnStart()
    {
        _locationSwitchButtonLayer.Active = PhotoShootLaunchOption.MatchType(_appDataHolder.LaunchOption) && _windows.Has(WindowType.Room);
        var router = RootNavigator.GetRouter();
        _takeInRoomButton.Changed.Where(isOn => isOn && !router.IsOpen(WindowType.Room)).Subscribe(_ => EnterRoom(router)).AddTo(this);
        _takeInBoothButton.Changed.Where(isOn => isOn && router.Top == WindowType.Room).Subscribe(_ => router.Pop()).AddTo(this);

        // A room that is still loading would give a photo of the empty sky.
        _roomService
            .IsRoomInitialized.CombineLatest(_takeInRoomButton.Changed.Prepend(false), static (isReady, isWanted) => isReady || !isWanted)
            .Subscribe(canTake => _shutterButton.Interactable = canTake)
            .AddTo(this);
    }

    /// <summary>Opens the room. When the room closes, or cannot be loaded, the booth is selected again.</summary>
    private void EnterRoom(Router router)
    {
        router.Push(WindowType.Room);
        App.Scene.Get<RoomPresenter>()!.Owner.Destroyed.Take(1).Subscribe(_ => _takeInBoothButton.IsOn = true).AddTo(this);
    }
}

/*
 * Small independent components for a room: a whiteboard, clocks, a light setter and a tap icon.
 * The whiteboard is registered with its service from its start until it is destroyed. The clocks
 * get their ticks from their base class, which hands the time to Show, so a subclass only decides
 * how to draw it. The light setter acts whenever it is enabled, and the icon plays one animation
 * per call and then deactivates itself.
 */
namespace Tesmira.Worlds;

/// <summary>Shows the text of the live's whiteboard. A tap lets the live's owner write on that.</summary>
public sealed class RoomWhiteBoard : Component, IRoomWhiteBoardItem, IActionableFurniture
{
    [Authored]
    private readonly int _referenceWidth = 594;

    [Authored]
    private readonly int _referenceHeight = 420;

    [Authored]
    private readonly Renderer _targetMeshRenderer;

    [Inject]
    private readonly RoomWhiteBoardService _service;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    public void InvokeAction()
    {
        // Write is read once into a local, so the delegate tested is the one called. While it is
        // null, a tap only shows a message.
        if (_service.Write is { } write)
            write();
        else
            _deviceUtil.ShowToast(Localizer.GetString(Label.RoomHostWrites), ToastStyle.pink);
    }

    public void SetTexture(Texture texture)
    {
        _targetMeshRenderer.Overrides = new();
        _targetMeshRenderer.Overrides.Set("_MainTex", texture);
    }

    public (int Width, int Height) GetSize() => (_referenceWidth, _referenceHeight);

    protected override void OnStart() => _service.AddWhiteBoard(this);

    protected override void OnDestroy() => _service.RemoveWhiteBoard(this);
}

/// <summary>Shows the device's time, updated every second.</summary>
public abstract class RoomClock : Component
{
    /// <summary>
    /// Interval first fires after a second, so the prepended value draws the time at once. AddTo
    /// ends the subscription with the component.
    /// </summary>
    protected override void OnCreate() =>
        Observable.Interval(TimeSpan.FromSeconds(1)).Prepend(Unit.Default).Subscribe(_ => Show(TimeOnly.FromDateTime(DateTime.Now))).AddTo(this);

    public abstract void Show(TimeOnly time);
}

/// <summary>A clock with hands.</summary>
public sealed class RoomItemClock : RoomClock
{
    [Authored]
    private readonly SceneObject? _hourHand;

    [Authored]
    private readonly SceneObject? _minutesHand;

    [Authored]
    private readonly SceneObject? _secondsHand;

    public override void Show(TimeOnly time)
    {
        // The division drops the half degree, so the hour hand moves one degree every two minutes.
        // At 15:45 it gets 450 + 22 = 472, which is 112 past a full turn.
        Turn(_hourHand, time.Hour * 30 + time.Minute / 2);
        Turn(_minutesHand, time.Minute * 6);
        Turn(_secondsHand, time.Second * 6);
    }

    private static void Turn(SceneObject? hand, int degrees)
    {
        if (hand != null)
            hand.LocalAngles = new(0, 0, degrees);
    }
}

/// <summary>A clock with digits. Each of its four places has a child for every digit, in their order.</summary>
public sealed class RoomClockObject : RoomClock
{
    [Authored(Count = 4)]
    private readonly List<SceneObject> _places = [];

    public override void Show(TimeOnly time)
    {
        ReadOnlySpan<int> digits = [time.Hour / 10, time.Hour % 10, time.Minute / 10, time.Minute % 10];
        // Counting the children lets a place hold fewer than ten digits. 09:05 gives 0, 9, 0, 5,
        // and in each place only the matching child is active.
        for (var place = 0; place < digits.Length; place++)
        for (var digit = 0; digit < _places[place].Children.Count; digit++)
            _places[place].Children[digit].Active = digit == digits[place];
    }
}

/// <summary>Sets the light to suit the sky, or the view from a room.</summary>
public sealed class LightColorSubmitter : Component
{
    [Authored]
    private readonly Color _manualColor = Color.White;

    [Authored]
    private readonly bool _useAmbientLightColor;

    [Authored]
    private readonly Color _ambientLightColor;

    [Inject]
    private readonly LightColorService _lightColorService;

    protected override void OnEnable()
    {
        _lightColorService.UpdateGlobalLightColor(_manualColor);
        // Without an ambient colour of its own, it clears one that an earlier view may have set.
        if (_useAmbientLightColor)
            _lightColorService.UpdateAmbientLightColor(_ambientLightColor);
        else
            _lightColorService.ResetAmbientLightColor();
    }
}

/// <summary>An icon that rises from a tapped piece of furniture, and fades.</summary>
public sealed class RoomActionableFurnitureIconPopup : Component
{
    [Authored]
    private readonly Graphic _image;

    /// <param name="screenPoint">In pixels.</param>
    public void ShowAt(Vector2 screenPoint)
    {
        var rect = Owner.Rect;
        // An earlier run may still be going, and its last step would switch the icon off during
        // this one.
        this.KillTweens();
        Owner.Active = true;
        rect.Position = Owner.Parent!.Rect.FromScreen(screenPoint) - Owner.Parent.Rect.Area.Center;
        _image.Alpha = 1;
        // The rise lasts 2 seconds; the fade starts at 1 and lasts 1, so both end together, just
        // before the icon is switched off.
        new Sequence()
            .Append(rect.MoveTo(rect.Position + new Vector2(0, 10), 2))
            .Insert(1, _image.FadeTo(0, 1))
            .Then(() => Owner.Active = false)
            .BoundTo(this);
    }
}

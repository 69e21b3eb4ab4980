/*
 * Decides the size and frame rate at which the app renders and passes them to the raw screen
 * controller. User choices, configuration updates, view size changes, mode switches and debug
 * settings lead to Apply, which computes both values afresh from the stored state. A choice made
 * through the setters is also sent to the host, while an updated configuration is only stored and
 * applied. CurrentScreenSize follows the chosen quality or a forced width, so it can differ from
 * the size that is rendered.
 */
namespace Tesmira.Core;

/// <summary>Render resolution and frame rate.</summary>
public interface IScreenController
{
    /// <summary>The resolution of the chosen quality, which photos and screenshots have. A narrower view is rendered at its own width.</summary>
    ReadOnlyReactiveProperty<(int Width, int Height)> CurrentScreenSize { get; }
    ReadOnlyReactiveProperty<GraphicQuality> CurrentGraphicQuality { get; }

    /// <summary>What the user chose.</summary>
    ReadOnlyReactiveProperty<TargetFrameRate> PreferredTargetFrameRate { get; }

    /// <summary>The frame rate in use. Windows without a scene have one of their own.</summary>
    int ActualTargetFrameRate { get; }
    bool Allow60FPS { get; }
    bool IsUIMode { get; }
    void SetGraphicQuality(GraphicQuality quality);
    void SetTargetFrameRate(TargetFrameRate targetFrameRate);
    void ChangeToTargetFrameRate();
    void ChangeToUIFrameRate();

    /// <summary>Keeps the display from going dark.</summary>
    void KeepScreen(bool on);
}

/// <summary>The display itself.</summary>
public interface IRawScreenController
{
    (int Width, int Height) GetVantorViewSize();
    void SetResolutionAndFrameRate((int Width, int Height) resolution, int frameRate);
    void KeepScreen(bool on);
}

/// <summary>
/// Renders at the width of the chosen quality, but not wider than the view, with the view's aspect ratio. The host stores the
/// user's choices; developer settings override them.
/// </summary>
public sealed class ScreenController : IScreenController, IDisposable
{
    private const int UIFrameRate = 30;
    private readonly IRawScreenController _rawScreenController;
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;
    private readonly DebugPerformanceConfig _debugPerformanceConfig;
    private readonly EventLogger _eventLogger;
    private readonly ReactiveProperty<(int Width, int Height)> _screenSize = new();
    private readonly ReactiveProperty<GraphicQuality> _graphicQuality = new();
    private readonly ReactiveProperty<TargetFrameRate> _preferredTargetFrameRate = new();
    private readonly CompositeDisposable _disposables = [];
    /// <summary>
    /// The size last passed to the raw controller. It starts at (0, 0), so the first Apply with a
    /// real view size counts as a change.
    /// </summary>
    private (int Width, int Height) _renderSize;

    public ScreenController(
        IRawScreenController rawScreenController,
        AppDataHolder appDataHolder,
        DebugPerformanceConfig debugPerformanceConfig,
        NativeEventInputBroadcaster broadcaster,
        INativeInterfaceOutput nativeInterfaceOutput,
        EventLogger eventLogger
    )
    {
        _rawScreenController = rawScreenController;
        _debugPerformanceConfig = debugPerformanceConfig;
        _nativeInterfaceOutput = nativeInterfaceOutput;
        _eventLogger = eventLogger;
        // The quality and frame rate must be stored before the subscriptions below are made, since
        // the Apply calls they trigger read both.
        Store(appDataHolder.NativeConfiguration);
        debugPerformanceConfig.ForceResolutionBaseWidth.Merge(debugPerformanceConfig.ForceFrameRate).Subscribe(_ => Apply()).AddTo(_disposables);
        // A new view size can change the aspect ratio. The message serves only as a signal, since
        // Apply asks the raw controller for the size itself.
        broadcaster
            .NativeEventInputVantorView.Where(input => input.EventAction == NativeEventInput.Action.NotifySizeChanged)
            .Subscribe(_ => Apply())
            .AddTo(_disposables);
        appDataHolder.ExperimentalSettings.Subscribe(settings => Allow60FPS = settings.AllowSuperHighFrameRate).AddTo(_disposables);
        appDataHolder
            .OnUpdated.Subscribe(_ =>
            {
                // Stored without SendAndApply, so a configuration update does not cause another
                // settings event to the host.
                Store(appDataHolder.NativeConfiguration);
                Apply();
            })
            .AddTo(_disposables);
    }

    public ReadOnlyReactiveProperty<(int Width, int Height)> CurrentScreenSize => _screenSize;
    public ReadOnlyReactiveProperty<GraphicQuality> CurrentGraphicQuality => _graphicQuality;
    public ReadOnlyReactiveProperty<TargetFrameRate> PreferredTargetFrameRate => _preferredTargetFrameRate;
    public int ActualTargetFrameRate { get; private set; }
    public bool Allow60FPS { get; private set; }
    public bool IsUIMode { get; private set; }

    /// <summary>
    /// An unknown quality throws in StoreQuality, and then nothing is sent, applied or logged as a
    /// selection.
    /// </summary>
    public void SetGraphicQuality(GraphicQuality quality)
    {
        StoreQuality(quality);
        SendAndApply();
        _eventLogger.Log(EventLogs.SelectGraphicQuality);
    }

    public void SetTargetFrameRate(TargetFrameRate targetFrameRate)
    {
        StoreFrameRate(targetFrameRate);
        SendAndApply();
        _eventLogger.Log(EventLogs.SelectTargetFrameRate);
    }

    public void ChangeToTargetFrameRate() => ChangeMode(isUI: false);

    public void ChangeToUIFrameRate() => ChangeMode(isUI: true);

    public void KeepScreen(bool on) => _rawScreenController.KeepScreen(on);

    public void Dispose() => _disposables.Dispose();

    /// <summary>The resolution with this width and the view's aspect ratio.</summary>
    internal static (int Width, int Height) CalcResolution(int baseWidth, (int Width, int Height) viewSize) =>
        (baseWidth, (int)((float)viewSize.Height / viewSize.Width * baseWidth + 0.5f));

    /// <summary>
    /// The mode affects the frame rate but not the size. If the resulting rate is the one already
    /// in use, Apply leaves the display alone.
    /// </summary>
    private void ChangeMode(bool isUI)
    {
        IsUIMode = isUI;
        Apply();
    }

    private void Store(NativeConfiguration configuration)
    {
        StoreQuality(configuration.GraphicQuality);
        StoreFrameRate(configuration.TargetFrameRate);
    }

    private void StoreQuality(GraphicQuality quality)
    {
        _ = BaseWidthOf(quality); // throws for an unknown quality before anybody is notified
        _graphicQuality.Value = quality;
        _eventLogger.Environment.SetValue(EventEnvironmentValues.GraphicQuality, quality.ToString().ToLowerInvariant());
    }

    /// <summary>
    /// The enum's numeric value is the frame rate itself: it is recorded here as a number, and
    /// Apply uses it directly.
    /// </summary>
    private void StoreFrameRate(TargetFrameRate targetFrameRate)
    {
        _preferredTargetFrameRate.Value = targetFrameRate;
        _eventLogger.Environment.SetValue(EventEnvironmentValues.TargetFrameRate, (int)targetFrameRate);
    }

    /// <summary>
    /// The event carries both settings even when one has changed, so the new value must be stored
    /// before this is called.
    /// </summary>
    private void SendAndApply()
    {
        var settings = NativeEventOutput.MakeGraphicSettings(_graphicQuality.Value, _preferredTargetFrameRate.Value);
        _nativeInterfaceOutput.SendEvent(settings);
        Apply();
    }

    private void Apply()
    {
        var view = _rawScreenController.GetVantorViewSize();
        var forcedWidth = _debugPerformanceConfig.ForceResolutionBaseWidth.Value;
        // A forced width replaces that of the quality. For Middle and a view of 1080 x 1920, the
        // height is 1920 / 1080 * 720 = 1280; the 0.5 added before the cast makes it round to the
        // nearest pixel instead of down.
        var size = CalcResolution(forcedWidth ?? BaseWidthOf(_graphicQuality.Value), view);
        // Rendering wider than the view is avoided unless the width is forced. With High and a
        // view of 600 x 1000, size is 1080 x 1800 but the view's own 600 x 1000 is rendered.
        var renderSize = forcedWidth is null && view.Width < size.Width ? view : size;
        // A forced rate wins over everything, then UI mode, then the user's choice.
        var frameRate = _debugPerformanceConfig.ForceFrameRate.Value ?? (IsUIMode ? UIFrameRate : (int)_preferredTargetFrameRate.Value);
        // Many triggers change neither value, and the display is not set again for them.
        if (renderSize != _renderSize || frameRate != ActualTargetFrameRate)
        {
            _renderSize = renderSize;
            ActualTargetFrameRate = frameRate;
            _debugPerformanceConfig.CurrentResolution = renderSize;
            _rawScreenController.SetResolutionAndFrameRate(renderSize, frameRate);
        }
        // Set outside the check, because this size can change while the rendered one stays. In a
        // 600 x 1000 view, going from Middle to High moves it from 720 x 1200 to 1080 x 1800, yet
        // rendering remains at 600 x 1000.
        _screenSize.Value = size;
    }

    private static int BaseWidthOf(GraphicQuality quality) =>
        quality switch
        {
            GraphicQuality.Low => 540,
            GraphicQuality.Middle => 720,
            GraphicQuality.High => 1080,
            _ => throw new ArgumentOutOfRangeException(nameof(quality), quality, null),
        };
}

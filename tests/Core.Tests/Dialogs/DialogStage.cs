/*
 * Sets up what a dialog test needs and takes it down again. The app starts first, then the
 * language is set and the canvases are created and bound, because the installer and the factory
 * come after them. The stage also plays the screen service and notes in Screens which dialogs were
 * reported to it.
 */
namespace Tesmira.Core;

/// <summary>A running app with the real dialogs on their canvases.</summary>
internal sealed class DialogStage : IDisposable, IScreenService
{
    private readonly Container _container = new();

    public DialogStage(string language = "ja")
    {
        App = TestApp.Start(AppSetup.MakeOptions() with { WindowWidth = 375, WindowHeight = 667 });
        Localizer.Setup(null, language, null);
        var canvases = Engine.App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Common/Canvases")!.Create();
        _container.Bind<UIManager>().FromObject(canvases).Single();
        _container.Bind<IScreenService>().ToInstance(this);
        DialogInstaller.Install(_container);
        Factory = _container.Resolve<DialogFactory>();
    }

    public TestApp App { get; }

    public DialogFactory Factory { get; }

    public List<DialogType> Screens { get; } = [];

    string IScreenService.CurrentScreenName => "";

    /// <summary>
    /// Does nothing, so Screens holds dialogs alone.
    /// </summary>
    void IScreenService.SetCurrentParticularScreen<T>(ParticularScreenType screenType, Observable<T> onFinish) { }

    void IScreenService.SetDialog(DialogType dialogType, Observable<Unit> onFinish) => Screens.Add(dialogType);

    public T Get<T>()
        where T : class => _container.Resolve<T>();

    public void Dispose()
    {
        // The container goes first, while the app that its objects live in is still running.
        _container.Dispose();
        App.Dispose();
    }
}

/*
 * Puts the floating profile view on screen at once and fills it when the talk's host is known.
 * OnStart subscribes to the service and then starts the talk; FillAsync fetches the host's name
 * and icon.
 */
namespace Tesmira.Features;

/// <summary>The Download window of a talk: it starts the talk, and shows which user hosts it.</summary>
public sealed class DownloadVosselPresenter : Component
{
    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly DownloadProfileFloatingView.Factory _floatingViewFactory;

    [Inject]
    private readonly UIManager _uiManager;

    [Inject]
    private readonly VosselService _vosselService;

    [Inject]
    private readonly VosselRepository _vosselRepository;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    protected override void OnStart()
    {
        var vosselId = VosselLaunchOption.GetVosselId(_appDataHolder.LaunchOption);
        var view = _floatingViewFactory.ShowOn(_uiManager);
        // Subscribed before Start, so that the first matching talk isn't missed. It is tied to the
        // floating view, which can outlast this window. If the host's id is null or empty, the
        // user's own is taken.
        _vosselService
            .Vossel.Where(vossel => vossel.VosselId == vosselId)
            .Take(1)
            .Subscribe(vossel => FillAsync(view, vossel.Host.PumloId is { Length: > 0 } host ? host : _appDataHolder.PumloId).Forget())
            .AddTo(view);
        _vosselService.Start(vosselId);
    }

    private async Task FillAsync(DownloadProfileFloatingView view, string pumloId)
    {
        var response = await NetworkUtil.SilentRetryAsync(
            cancel => _vosselRepository.FetchVosselStreamerInfoAsync(pumloId, cancel),
            _errorHandler,
            view.Lifetime
        );
        // After a failure the view stays unfilled. An empty icon address makes Setup skip the
        // icon.
        if (response.Ok)
            view.Setup(response.Result.Nickname ?? "", "", response.Result.IconUrl ?? "");
    }
}

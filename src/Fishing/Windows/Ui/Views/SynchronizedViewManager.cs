using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

public sealed record ViewInformation(
    [property: JsonPropertyName("ViewName")] string ViewName,
    [property: JsonPropertyName("BindData")] object? BindData
);

/// <summary>
/// Opens and closes the views below "Prefabs/Views" by name; a name is open at most once. What the owner opens as shared, the
/// viewers' devices open too.
/// </summary>
public sealed class SynchronizedViewManager(SynchronizeCommunicator communicator, VodoResourceManager resources, ScreenTransitionManager screens)
    : IDisposable
{
    private readonly Dictionary<string, SynchronizedViewBase> _selfViews = [];
    private readonly Dictionary<string, SynchronizedViewBase> _sharedViews = [];
    private readonly Dictionary<string, CancellationTokenSource> _loading = [];
    private readonly HashSet<string> _closing = [];
    private readonly List<ViewInformation> _viewInformations = [];
    private readonly Subject<Unit> _closeRequest = new();
    private readonly CancellationTokenSource _end = new();
    private SynchronizedValue<List<ViewInformation>?> _views = null!;
    private SynchronizedValue<string?> _openViewName = null!;
    private SynchronizedValue<string?> _closeViewName = null!;
    private SceneObject? _parent;
    private SceneObject? _viewerBoard;

    /// <summary>Emits when all views should close. Each view decides for itself.</summary>
    public Observable<Unit> OnCloseRequest => _closeRequest;
    public ReadOnlyReactiveProperty<string?> OpenViewName => _openViewName.GetReactivePropertyOfPlayer();
    public ReadOnlyReactiveProperty<string?> CloseViewName => _closeViewName.GetReactivePropertyOfPlayer();

    /// <summary>Called after the communicator has started.</summary>
    public void Init()
    {
        _views = Synchronized.Retained<List<ViewInformation>?>("Views");
        _openViewName = Synchronized.Retained<string?>("SynchronizedViewManager_open_viewName");
        _closeViewName = Synchronized.Retained<string?>("SynchronizedViewManager_close_viewName");
        Publish();
        if (!communicator.IsOwner() && !communicator.GetIsMatchMember())
            _views
                .GetReactivePropertyOfHost()
                .WhereNotNull()
                .SubscribeAwait(async (list, _) => await OnReceivedViewFromOtherUser(list), AwaitOperation.ThrottleFirstLast)
                .RegisterTo(_end.Token);
    }

    /// <param name="parent">For this device's own views.</param>
    /// <param name="viewerBoard">For those that the owner shares.</param>
    public void SetParentObject(SceneObject? parent, SceneObject? viewerBoard)
    {
        _parent = parent;
        _viewerBoard = viewerBoard;
    }

    public SynchronizedViewBase? GetView(string viewName) =>
        _selfViews.TryGetValue(viewName, out var view) || _sharedViews.TryGetValue(viewName, out view) ? view : null;

    public T? GetView<T>()
        where T : SynchronizedViewBase => GetView(typeof(T).Name) as T;

    /// <summary>The names of the views that this device opened itself.</summary>
    public List<string> GetAllViewNames() => [.. _selfViews.Keys];

    public bool IsOpenViewYourself(SynchronizedViewBase view) => _selfViews.ContainsValue(view);

    /// <summary>A view that is already open receives the new bind data. One whose opening fails is closed again.</summary>
    /// <param name="opener">The view that it is a part of, beside which it opens.</param>
    public async Task<SynchronizedViewBase> OpenView(
        string viewName,
        object? bindData = null,
        bool isShared = false,
        SynchronizedViewBase? opener = null
    )
    {
        if (isShared)
        {
            var index = _viewInformations.FindIndex(entry => entry.ViewName == viewName);
            if (index < 0)
                _viewInformations.Add(new(viewName, bindData));
            else
                _viewInformations[index] = new(viewName, bindData);
            Publish();
        }
        return await Open(viewName, bindData, _selfViews, opener != null ? opener.Owner.Parent : _parent);
    }

    public async Task<T?> OpenView<T>(object? bindData = null, bool isShared = false)
        where T : SynchronizedViewBase => await OpenView(typeof(T).Name, bindData, isShared) as T;

    /// <summary>Opens the modal stack with this screen.</summary>
    public void OpenModal(ModalOpenRequest request, bool isShared = false) => OpenView<ModalsManagePresenter>(request, isShared).Forget();

    public void OpenModal(string viewName, string? openSoundKey = null) => OpenModal(new ModalOpenRequest(viewName, null, openSoundKey));

    /// <summary>Closes one of this device's own views, even while it is loading.</summary>
    public void CloseView(string viewName)
    {
        Unlist(viewName);
        _loading.GetValueOrDefault(viewName)?.Cancel();
        if (Close(viewName, _selfViews))
            _closeViewName.SetValue(viewName);
    }

    public void CloseView<T>()
        where T : SynchronizedViewBase => CloseView(typeof(T).Name);

    /// <summary>Closes this very view, and never a newer one of its name.</summary>
    public void CloseView(SynchronizedViewBase view)
    {
        if (IsOpenViewYourself(view))
            CloseView(view.Owner.Name);
    }

    public void CloseAllViewRequest() => _closeRequest.OnNext(default);

    public void Dispose() => _end.Cancel();

    private void Publish() => _views.SetValue([.. _viewInformations]);

    private void Unlist(string viewName)
    {
        if (_viewInformations.RemoveAll(entry => entry.ViewName == viewName) > 0 && !_end.IsCancellationRequested)
            Publish();
    }

    private async Task<SynchronizedViewBase> Open(
        string viewName,
        object? bindData,
        Dictionary<string, SynchronizedViewBase> views,
        SceneObject? parent
    )
    {
        await App.Frame.Until(() => !_loading.ContainsKey(viewName) && !_closing.Contains(viewName), _end.Token);
        var view = GetView(viewName);
        if (view != null)
        {
            await view.ReInstantiateView(bindData);
            return view;
        }
        try
        {
            view = await InstantiateView(viewName, parent);
            views[viewName] = view;
            view.Lifetime.Register(() => Forget(viewName, view, views));
            await view.InitWithBindData(bindData);
        }
        catch
        {
            if (view == null || GetView(viewName) == view)
            {
                Unlist(viewName);
                Close(viewName, views);
            }
            throw;
        }
        if (views == _selfViews)
            _openViewName.SetValue(viewName);
        return view;
    }

    private async Task<SynchronizedViewBase> InstantiateView(string viewName, SceneObject? parent)
    {
        using var load = CancellationTokenSource.CreateLinkedTokenSource(_end.Token);
        _loading[viewName] = load;
        try
        {
            var instance = await resources.InstantiatePrefab("Views/" + viewName, parent, load.Token);
            if (instance == null)
                throw new InvalidOperationException($"The view '{viewName}' is missing.");
            instance.Name = viewName;
            instance.Active = true;
            return instance.Require<SynchronizedViewBase>();
        }
        finally
        {
            _loading.Remove(viewName);
        }
    }

    /// <summary>Forgets a view that a change of screen has destroyed without closing it.</summary>
    private void Forget(string viewName, SynchronizedViewBase view, Dictionary<string, SynchronizedViewBase> views)
    {
        if (ReferenceEquals(views.GetValueOrDefault(viewName), view) && views.Remove(viewName))
            Unlist(viewName);
    }

    private bool Close(string viewName, Dictionary<string, SynchronizedViewBase> views)
    {
        if (!views.Remove(viewName, out var view))
            return false;
        DestroyViewBase(viewName, view).Forget();
        return true;
    }

    private async Task DestroyViewBase(string viewName, SynchronizedViewBase view)
    {
        _closing.Add(viewName);
        try
        {
            await App.Frame.Next(view.Lifetime);
            await view.RunDestroyAsyncTasks();
        }
        finally
        {
            if (view != null)
                view.RunDestroyTasks();
            _closing.Remove(viewName);
        }
    }

    private async Task OnReceivedViewFromOtherUser(List<ViewInformation> listed)
    {
        foreach (var viewName in _sharedViews.Keys.Except(listed.Select(static entry => entry.ViewName)).ToArray())
            Close(viewName, _sharedViews);
        // Waits for the first screen: before it, the server's texts haven't loaded.
        if (listed.Count > 0)
            await App.Frame.Until(() => _parent != null && screens.CurrentScreenType.CurrentValue != ScreenType.Boot, _end.Token);
        foreach (var entry in listed.Where(entry => !_selfViews.ContainsKey(entry.ViewName)))
            try
            {
                await Open(entry.ViewName, entry.BindData, _sharedViews, _viewerBoard);
            }
            catch (OperationCanceledException) when (!_end.IsCancellationRequested)
            {
                // The view was destroyed by a change of screen. Later lists are still followed.
            }
    }
}

using System.Net.Http;
using System.Text.Json.Nodes;

namespace Tesmira.Desktop;

/// <summary>
/// Responds to some of the view's events. Every subclass is found by reflection and created once, before the view starts. One with a user interface
/// is a <see cref="HostScreen"/>.
/// </summary>
internal abstract class HostHandler : Component
{
    private const float SecondsBetweenTries = 2;
    private const int MaxTries = 5;

    /// <summary>Its tiles on the front page, read each time the page is shown.</summary>
    public virtual IEnumerable<FrontPageEntry> Entries => [];

    protected static HostApp Host => HostApp.Current;

    /// <summary>Subscribes to events and buttons.</summary>
    public virtual void Install() { }

    /// <summary>Sets its own keys in the app data that the view reads. After a change, call <see cref="HostApp.SendStateUpdated"/>.</summary>
    public virtual void AddAppData(JsonObject appData) { }

    /// <summary>Tells the servers that the user is gone, since the program ends. It has a few seconds for that.</summary>
    public virtual Task LeaveOnQuitAsync() => Task.CompletedTask;

    /// <summary>Retries a failed call a few times before it throws. For data that an open page needs.</summary>
    protected static async Task<T> RetryAsync<T>(Func<Task<T>> call, CancellationToken cancel)
    {
        var tries = 1;
        while (true)
            try
            {
                return await call();
            }
            catch (HttpRequestException) when (tries < MaxTries)
            {
                tries++;
                await App.Frame.Delay(SecondsBetweenTries, cancel);
            }
    }

    /// <summary>Handles every event of the view with this name and action.</summary>
    protected void On(string name, string action, Action<HostEvent> handle) =>
        Host.ViewEvents.Where(viewEvent => viewEvent.Name == name && viewEvent.Action == action).Subscribe(handle).AddTo(this);

    /// <inheritdoc cref="On(string, string, Action{HostEvent})"/>
    protected void On(string name, string action, Func<HostEvent, Task> handle) => On(name, action, viewEvent => handle(viewEvent).Forget());
}

/*
 * Starts a live on top of Home's set-up and stops it in TearDown, for cases that derive from it.
 * The live's calls are asynchronous while set-up is not, so both go through Finish, which keeps
 * the app stepping while it waits.
 */
using System.Diagnostics;
using Tesmira.Desktop;
using Tesmira.Features;

namespace Benchmarks;

/// <summary>The program itself, with its user on air.</summary>
public abstract class OnAir : Home
{
    /// <summary>
    /// Needs a MainInstaller in the scene, so call it only after Home's SetUp.
    /// </summary>
    protected static T Get<T>()
        where T : class => Container.Of(App.Scene.Get<MainInstaller>()!.Owner).Resolve<T>();

    public override void SetUp()
    {
        base.SetUp();
        HostApp.Current.Settings.MayListen = true;
        var post = new MediaCreatePost("Measuring") { IsCollab = true, GuestsLimit = 3 };
        Finish(Get<LivePlayController>().StartLiveAsync(post, autoTweet: false, "avatar_home", enableRoom: false, null, default));
    }

    /// <summary>Ends the live. Otherwise Home would ask about it in the next case.</summary>
    public override void TearDown() => Finish(Get<LivePlayController>().StopLiveAsync(default));

    /// <summary>
    /// Steps the app on the calling thread, since a task that waits for frames would never end if
    /// this only blocked.
    /// </summary>
    protected static void Finish(Task task)
    {
        var clock = Stopwatch.StartNew();
        while (!task.IsCompleted)
        {
            if (clock.Elapsed > TimeSpan.FromMinutes(1))
                throw new TimeoutException("The live does not get ready.");
            AppHost.Current.Step();
            Thread.Sleep(5);
        }
        // Throws the task's own exception if it failed, not an AggregateException.
        task.GetAwaiter().GetResult();
    }
}

/*
 * Gives each member a line of avatars that walk after them. The buttons send requests to the
 * owner, whose device changes the FollowerStorage; Mirror then has CreateFollower build the
 * missing avatars on each device. Trail runs just on the leader's own device and replays the
 * target's recorded poses, while a WorldTransformSyncComponent is registered for the follower on
 * all of them. The first follower's target is the leader and that of any other is the one before
 * it, so the delays add up along the line.
 */
namespace Tesmira.Worlds.TolvaneSample2;

public sealed class FollowersInstaller : SampleGameInstaller<GameRunner>;

/// <summary>Each member leads a line of followers. The owner knows who they are; the member's own device moves them.</summary>
public sealed class GameRunner(WorldManagers managers, DebugTolvaneConfig debugConfig, SampleExtras extras) : SampleGameRunner(managers, debugConfig)
{
    public const int AddFollowerMessageId = 101;
    public const int RemoveFollowerMessageId = 102;

    /// <summary>How far each follower is behind the one before it.</summary>
    private const float DelaySeconds = 1;

    /// <summary>In metres a second, how fast a follower that began beside the path joins it.</summary>
    private const float JoiningSpeed = 1;

    private readonly FreePlaces _places = new();
    private readonly FollowerStorage _followers = new();
    private readonly WorldMessagePipe<AddFollowerRequest> _addPipe = managers.Messages.CreateJsonPipe<AddFollowerRequest>(
        WorldMessageSendType.Owner,
        AddFollowerMessageId
    );
    private readonly WorldMessagePipe<RemoveFollowerRequest> _removePipe = managers.Messages.CreateJsonPipe<RemoveFollowerRequest>(
        WorldMessageSendType.Owner,
        RemoveFollowerMessageId
    );

    protected override IWorldPersistentMessage Storage => _followers;
    protected override string Guide => Label.WorldGuideFollowers;

    /// <summary>
    /// The user is drawn here and sent along, so that the owner stores one id and all devices show
    /// the same avatar.
    /// </summary>
    public void RequestAddFollower(int memberId) => _addPipe.SendMessage(memberId, new(SampleExtras.GetRandomPumloId()));

    public void RequestRemoveFollower(int memberId) => _removePipe.SendMessage(memberId, new());

    protected override void SetupEvents(bool isOwner)
    {
        StageView.ShowExtraButtons("MoreIcon", "FewerIcon");
        if (!isOwner)
            return;
        // A request may arrive after its sender has left. Without the look into the match it would
        // begin a new line after OnRemoveMember had cleared the old one, and nothing would clear
        // it again.
        _addPipe
            .OnReceiveMessage()
            .Where(request => !string.IsNullOrEmpty(request.Message.PumloId) && Managers.Match.Match.TryGetMember(request.SenderId, out _))
            .Subscribe(request => _followers.AddFollower(request.SenderId, request.Message.PumloId))
            .AddTo(Subscriptions);
        _removePipe.OnReceiveMessage().Subscribe(request => _followers.RemoveLastFollower(request.SenderId)).AddTo(Subscriptions);
        Managers.Match.Match.OnRemoveMember.Subscribe(member => _followers.RemoveAllFollower(member.MemberId)).AddTo(Subscriptions);
    }

    protected override void SetupAvatar(SimpleWorldAvatarContext avatar)
    {
        base.SetupAvatar(avatar);
        var memberId = avatar.Member.MemberId;
        // Tied to the leader's root: when that goes, Mirror is disposed and takes the followers
        // away.
        SampleExtras
            .Mirror(_followers.OnUpdated, () => _followers.GetFollowerList(memberId), (line, pumloId) => CreateFollower(avatar, line, pumloId))
            .AddTo(avatar.Root);
        if (!avatar.WorldPlayer.IsMyAvatar)
            return;
        StageView.OnButton2.Subscribe(_ => RequestAddFollower(memberId)).AddTo(avatar.Root);
        StageView.OnButton3.Subscribe(_ => RequestRemoveFollower(memberId)).AddTo(avatar.Root);
    }

    /// <summary>Begins beside the leader, then walks the target's path, and stands still while the target does.</summary>
    private void Trail(SceneObject follower, SceneObject target, SceneObject leader)
    {
        var path = new Queue<WorldPose>();
        var last = OnGround(target);
        var recordedSeconds = 0f;
        last.ApplyTo(follower);
        var avatars = App.Scene.GetAll<AvatarModerator>().Select(static avatar => avatar.Owner).ToList();
        // Looks beside the leader first, then around the follower, which by now stands on its
        // target. If both find nothing, the difference below is null, the offset becomes zero and
        // the follower begins on the target itself.
        var start = _places.FindBeside(leader, follower, avatars) ?? _places.FindBeside(follower, follower, avatars);
        var besidePath = start - follower.Position ?? Vector3.Zero;
        follower.Position += besidePath;
        // Runs late in the frame, and not at all once the target is gone. The path is empty just
        // for the first pose; after that a pose counts only if the target has moved, so a target
        // at rest halts the queue and with it the follower.
        follower
            .Each(Stage.Late)
            .Where(_ => target != null)
            .Select(_ => OnGround(target))
            .Where(pose => path.Count == 0 || pose.DiffersFrom(last))
            .Subscribe(pose =>
            {
                last = pose;
                path.Enqueue(pose);
                // Counts time in which the target moves, not time that passes. Until a second is
                // recorded the follower waits; from then on each new pose pushes out the oldest
                // and the queue keeps its length, about 60 poses at 60 frames a second.
                if (recordedSeconds < DelaySeconds)
                {
                    recordedSeconds += App.Time.Delta;
                    return;
                }
                path.Dequeue().ApplyTo(follower);
                var distance = besidePath.Length();
                // Shortens the offset but keeps its direction: 0.5 m at a delta of 0.02 s is
                // multiplied by 1 - 0.02 / 0.5 = 0.96 and becomes 0.48 m. Max stops it at zero,
                // and a length of zero is never divided by. It is added after ApplyTo, which has
                // just put the follower on the path.
                besidePath *= distance > 0 ? Math.Max(0, 1 - JoiningSpeed * App.Time.Delta / distance) : 0;
                follower.Position += besidePath;
            })
            .AddTo(follower);
    }

    /// <summary>Nobody follows into the air: they would land on a leader who has jumped on the spot.</summary>
    private static WorldPose OnGround(SceneObject target)
    {
        var pose = WorldPose.Of(target);
        return pose with { Position = pose.Position with { Y = 0 } };
    }

    private AvatarModerator CreateFollower(SimpleWorldAvatarContext leader, List<AvatarModerator> line, string pumloId)
    {
        var memberId = leader.Member.MemberId;
        // The follower is not in the line yet, so the count is its own index. The tag has to be
        // the same on all devices for the sync to pair them; it is, because Mirror adds and
        // removes at the end.
        var tag = $"fw-{line.Count}";
        var isMine = leader.WorldPlayer.IsMyAvatar;
        var follower = extras.Create($"{memberId}-{tag}-{pumloId}", pumloId);
        Managers.SyncComponents.Register(new WorldTransformSyncComponent(memberId, tag, isMine, follower.Owner)).AddTo(follower.Owner);
        WalkWhileMoving(follower);
        if (isMine)
            Trail(follower.Owner, line.Count == 0 ? leader.Root : line[^1].Owner, leader.Root);
        return follower;
    }

    private void WalkWhileMoving(AvatarModerator follower)
    {
        var walk = Context.WorldAnimatorController.GetWorldAnimationParameter(0)?.AnimationParameter;
        var lastPosition = follower.Owner.Position;
        Observable
            .Interval(TimeSpan.FromSeconds(0.1))
            .Subscribe(_ =>
            {
                // Goes by the distance covered and not by who moved the follower, so it works on
                // the leader's device and on the others alike. The limit is a square: 1e-4 means
                // 0.01 m in a tenth of a second, or 0.1 m a second.
                if (Vector3.DistanceSquared(lastPosition, follower.Owner.Position) > 1e-4f)
                    follower.Controller.Animation?.StartGameAnimation(walk);
                else
                    follower.Controller.Animation?.EndPlayingGameAnimation(walk);
                lastPosition = follower.Owner.Position;
            })
            .AddTo(follower.Owner);
    }

    public sealed record AddFollowerRequest(string PumloId);

    public sealed record RemoveFollowerRequest;
}

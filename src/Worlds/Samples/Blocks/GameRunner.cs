/*
 * Lets members build on a grid of cells while the owner's device makes the changes. A button sends
 * the cell in front of the avatar through a pipe to the owner, where Toggle or Change alters the
 * BlockStorage. Show and Hide follow the storage's events, so a press never touches a cube
 * directly. They keep _cubes in step with the storage, one cube to a cell.
 */
namespace Tesmira.Worlds.TolvaneSample1;

public sealed class BlocksInstaller : SampleGameInstaller<GameRunner>;

/// <summary>Building with blocks. Members ask the owner to set, remove or recolour the block in front of them.</summary>
public sealed class GameRunner(WorldManagers managers, DebugTolvaneConfig debugConfig) : SampleGameRunner(managers, debugConfig)
{
    public const float BlockSize = 0.5f;
    public const int ToggleBlockMessageId = 101;
    public const int ChangeBlockMessageId = 102;

    private static readonly Color[] Colors = [Color.White, new(0, 1, 1), new(1, 235 / 255f, 4 / 255f), new(0.5f, 0.5f, 0.5f)];
    private static readonly Color Free = new(0, 1, 0, 0.3f);
    private static readonly Color Taken = new(1, 0, 0, 0.3f);

    private readonly BlockStorage _blocks = new();
    private readonly Dictionary<BlockPosition, SceneObject> _cubes = [];
    private readonly WorldMessagePipe<ToggleBlockRequest> _togglePipe = managers.Messages.CreateJsonPipe<ToggleBlockRequest>(
        WorldMessageSendType.Owner,
        ToggleBlockMessageId
    );
    private readonly WorldMessagePipe<ChangeBlockRequest> _changePipe = managers.Messages.CreateJsonPipe<ChangeBlockRequest>(
        WorldMessageSendType.Owner,
        ChangeBlockMessageId
    );

    protected override IWorldPersistentMessage Storage => _blocks;
    protected override string Guide => Label.WorldGuideBlocks;

    public static BlockPosition GetBlockPosition(Vector3 point)
    {
        // Cells are centred on multiples of BlockSize: 0.3 / 0.5 = 0.6 rounds to cell 1, whose
        // middle is at 0.5. Halves go away from zero, so 0.25 gives cell 1 and -0.25 gives cell
        // -1.
        var cell = Vector3.Round(point / BlockSize, MidpointRounding.AwayFromZero);
        return new((int)cell.X, (int)cell.Y, (int)cell.Z);
    }

    protected override void SetupEvents(bool isOwner)
    {
        StageView.ShowExtraButtons("BlockIcon", "ColourIcon");
        if (isOwner)
        {
            _togglePipe.OnReceiveMessage().Subscribe(request => Toggle(request.Message.Position)).AddTo(Subscriptions);
            _changePipe.OnReceiveMessage().Subscribe(request => Change(request.Message)).AddTo(Subscriptions);
        }
        // The blocks already held raise no event for a new subscriber, so they are put in front
        // and drawn first. Show serves both new and changed blocks.
        _blocks.OnBlockAdded.Merge(_blocks.OnBlockChanged).Prepend([.. _blocks.EnumerateAllBlocks()]).Subscribe(Show).AddTo(Subscriptions);
        _blocks.OnBlockRemoved.Subscribe(Hide).AddTo(Subscriptions);
    }

    protected override void SetupAvatar(SimpleWorldAvatarContext avatar)
    {
        base.SetupAvatar(avatar);
        if (!avatar.WorldPlayer.IsMyAvatar)
            return;
        var root = avatar.Root;
        var memberId = avatar.Member.MemberId;
        // Shared by the handlers below: the late step writes it, and the buttons send what it last
        // held, which is the cell the preview marks.
        var candidate = default(BlockPosition);
        var preview = Context.TransparentBlockPrefab.Create(root);
        var look = preview.Require<Renderer>().OwnValues();
        root.Each(Stage.Late)
            .Subscribe(_ =>
            {
                // The drop of 0.1 decides at the edge of a cell: a root at height 0.25 gives 0.15
                // / 0.5 = 0.3 and so cell 0, where 0.25 itself would round up to 1.
                candidate = GetBlockPosition(root.Position + root.Forward * 0.5f - Vector3.UnitY * 0.1f);
                preview.Position = candidate.ToVector3() * BlockSize;
                // The preview is a child of the avatar's root and would turn with it, while the
                // grid does not turn.
                preview.Rotation = Quaternion.Identity;
                look.Set("_Color", _blocks.ContainsBlock(candidate) ? Taken : Free);
            })
            .AddTo(root);
        StageView.OnButton2.Subscribe(_ => _togglePipe.SendMessage(memberId, new(candidate))).AddTo(root);
        StageView
            .OnButton3.Subscribe(_ =>
            {
                // Sends the wanted type and not a step, so two members who press at once on the
                // same block ask for the same colour and skip none. A free cell sends nothing.
                if (_blocks.TryGetBlock(candidate, out var block))
                    _changePipe.SendMessage(memberId, new(candidate, block.Type + 1));
            })
            .AddTo(root);
    }

    private void Toggle(BlockPosition position)
    {
        // The result of the removal makes the choice: false means that the cell was free, and it
        // gets a block of type 0, which is white.
        if (!_blocks.RemoveBlock(position))
            _blocks.SetBlock(new(position, 0, ""));
    }

    private void Change(ChangeBlockRequest request)
    {
        // Looked up again here, since the block may have gone while the request was on its way;
        // then nothing is set.
        if (_blocks.TryGetBlock(request.Position, out var block))
            _blocks.SetBlock(block with { Type = request.Type });
    }

    /// <summary>The cubes are children of the stage, and are destroyed with it.</summary>
    private void Show(Block block)
    {
        if (!_cubes.TryGetValue(block.Position, out var cube))
        {
            cube = Context.BlockPrefab.Create(StageView.Owner);
            _cubes[block.Position] = cube;
        }

        // Type grows with each press and has no upper limit, so it is wrapped to the four colours:
        // 5 gives 1. The cast keeps negative types in range too: -1 becomes 4294967295, which
        // gives 3.
        var colour = (int)((uint)block.Type % Colors.Length);
        cube.Name = $"Cube{colour}";
        cube.Position = block.Position.ToVector3() * BlockSize;
        cube.GetBelow<Renderer>()!.OwnValues().Set("_Color", Colors[colour]);
    }

    private void Hide(Block block)
    {
        if (_cubes.Remove(block.Position, out var cube))
            cube.Destroy();
    }

    public sealed record ToggleBlockRequest(BlockPosition Position);

    public sealed record ChangeBlockRequest(BlockPosition Position, int Type);
}

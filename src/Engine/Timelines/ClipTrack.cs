namespace Engine;

/// <summary>
/// Plays animation clips on its object and below. A clip holds its last pose until another takes over, and its first pose
/// before it begins, so that no value depends on what was played before.
/// </summary>
internal sealed class ClipTrack(TrackHeader header, TimelineClip[] clips) : TimelineTrack(header)
{
    internal override double End => clips.Select(clip => clip.Range.Last).DefaultIfEmpty().Max();

    internal override TrackOutput OutputOn(SceneObject target, SceneObject player) => new Output(clips, target);

    private sealed class Output(TimelineClip[] clips, SceneObject target) : TrackOutput
    {
        private readonly PoseTargets _targets = new(target);
        private readonly List<ClipEvent> _events = [];
        private int[][]? _slots;

        public override void Show(double time)
        {
            if (_slots is null || _targets.ShouldSearchAgain())
                _slots = FindSlots();
            _targets.Pose.Clear();
            for (var i = clips.Length - 1; i >= 0; i--)
                if (time >= clips[i].Range.Start)
                    Add(i, time, clips[i].WeightAt(time));
            for (var i = 0; i < clips.Length; i++)
                Add(i, time, 1);
            _targets.Write();
        }

        public override void Pass(double from, double to)
        {
            foreach (var clip in clips)
                clip.Clip.CollectEvents(clip.NormalizedAt(from), clip.NormalizedAt(to), _events);
            ClipEventCalls.Send(target, _events);
        }

        private int[][] FindSlots() => Array.ConvertAll(clips, clip => _targets.SlotsFor(clip.Clip, uint.MaxValue));

        private void Add(int index, double time, float weight)
        {
            var clip = clips[index].Clip;
            _targets.Pose.Add(new PosePart(clip.Tracks, _slots![index], clip.SecondsAt(clips[index].NormalizedAt(time))), weight);
        }
    }
}

/// <param name="Blend">Seconds in which it takes over from the clips before it.</param>
internal sealed record TimelineClip(AnimationClip Clip, TimeRange Range, float Speed, float Blend)
{
    public double NormalizedAt(double time) => (Math.Clamp(time, Range.Start, Range.End) - Range.Start) * Speed / Clip.Length;

    public float WeightAt(double time) => Blend > 0 ? Ease.InOutSine.At((float)(time - Range.Start) / Blend) : 1;
}

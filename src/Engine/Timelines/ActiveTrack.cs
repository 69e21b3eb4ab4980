/*
 * Switches its target on and off by time alone: Show works out the state afresh from the ranges at
 * each call, so the time may jump either way.
 */
namespace Engine;

/// <summary>Keeps its object active during its ranges and inactive outside of them.</summary>
internal sealed class ActiveTrack(TrackHeader header, TimeRange[] ranges) : TimelineTrack(header)
{
    internal override double End => ranges.Select(range => range.Last).DefaultIfEmpty().Max();

    internal override TrackOutput OutputOn(SceneObject target, SceneObject player) => new Output(ranges, target);

    private sealed class Output(TimeRange[] ranges, SceneObject target) : TrackOutput
    {
        /// <summary>
        /// Read when the output is made, which must come before the first Show, or Revert would
        /// bring back a state this track had set.
        /// </summary>
        private readonly bool _wasActive = target.Active;

        public override void Show(double time)
        {
            var isInside = false;
            foreach (var range in ranges)
                isInside |= range.Contains(time);
            target.Active = isInside;
        }

        public override void Revert() => target.Active = _wasActive;
    }
}

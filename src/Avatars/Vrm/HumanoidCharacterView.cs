namespace Tesmira.Avatars;

/// <summary>
/// A VRM character. An unseen skeleton of our own stands in the same place and plays the animations; the character takes on
/// its pose, whatever way its own bones are turned.
/// </summary>
public sealed class HumanoidCharacterView : Component, ICharacterView
{
    private readonly List<Follower> _followers = [];
    private CharacterView _reference = null!;
    private ICharacterSkeleton _skeleton = null!;
    private IFaceExpressionChanger _face = null!;

    public SceneObject Transform => Owner;

    /// <summary>That of the unseen skeleton, so that poses of the whole body mean the same on every character.</summary>
    public Animator Animator => _reference.Animator;
    public Original Original { get; private set; }

    /// <summary>Right after the animation, so that tracked poses come on top.</summary>
    protected override int LateOrder => -10;

    public void UpdateAnimator()
    {
        _reference.UpdateAnimator();
        FollowAnimatorBones();
    }

    public ICharacterSkeleton GetSkeleton() => _skeleton;

    public IFaceExpressionChanger GetFaceExpressionChanger() => _face;

    public void WarmUpDynamics() => Owner.Require<SpringManager>().Reset();

    /// <param name="model">The character's own objects, arms stretched out like those of the reference.</param>
    /// <param name="bones">Its bones by the names that they have in the reference.</param>
    internal void Setup(
        Original original,
        SceneObject model,
        CharacterView reference,
        IReadOnlyDictionary<string, SceneObject> bones,
        IFaceExpressionChanger face
    )
    {
        Original = original;
        _reference = reference;
        _face = face;
        _skeleton = new HumanoidCharacterSkeleton(Owner, model, reference.GetSkeleton(), bones);
        foreach (var own in model.SelfAndBelow())
            if (
                bones.FirstOrDefault(bone => bone.Value == own) is { Key: { } name }
                && reference.GetSkeleton().GetBone(name)?.Transform is { } leader
            )
                _followers.Add(new Follower(Owner, leader, own, name == Bone.Hips));
    }

    protected override void OnLate() => FollowAnimatorBones();

    public void FollowAnimatorBones()
    {
        foreach (var follower in _followers)
            follower.Follow();
    }

    /// <summary>Turns a bone away from its rest pose as the one that leads it turns. Parents have to follow before their children.</summary>
    private sealed class Follower(SceneObject character, SceneObject leader, SceneObject bone, bool moves)
    {
        private readonly Quaternion _fromRest = Quaternion.Inverse(Quaternion.Inverse(character.Rotation) * leader.Rotation);
        private readonly Quaternion _rest = Quaternion.Inverse(character.Rotation) * bone.Rotation;
        private readonly Vector3 _leaderRestPosition = Vector3.Transform(leader.Position, character.WorldToLocal);
        private readonly Vector3 _restPosition = Vector3.Transform(bone.Position, character.WorldToLocal);

        public void Follow()
        {
            var turn = Quaternion.Inverse(character.Rotation) * leader.Rotation * _fromRest;
            bone.Rotation = character.Rotation * turn * _rest;
            if (!moves)
                return;
            var step = Vector3.Transform(leader.Position, character.WorldToLocal) - _leaderRestPosition;
            // Short legs take short steps.
            bone.Position = Vector3.Transform(_restPosition + step * (_restPosition.Y / _leaderRestPosition.Y), character.LocalToWorld);
        }
    }
}

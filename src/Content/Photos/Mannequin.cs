using Engine;
using Tesmira.Avatars;

namespace Tesmira.Content;

/// <summary>An avatar that keeps still for photographs, dressed as it is in the program, in front of the background of its look.</summary>
internal sealed class Mannequin(CharacterViewLoadContext dressed, IReadOnlyList<SceneObject> backgrounds) : IDisposable
{
    public ICharacterView Character => dressed.CharacterView!;
    public SceneObject Body => dressed.CharacterView!.Owner;
    private Animator Animator => dressed.CharacterView!.Animator;
    private IEnumerable<SkinnedRenderer> Skinned => Body.GetAllBelow<SkinnedRenderer>();

    public int Triangles =>
        Skinned
            .Select(worn => worn.Mesh!)
            .Concat(Body.GetAllBelow<MeshRenderer>().Select(held => held.Mesh!))
            .Sum(mesh => mesh.Parts.Sum(indices => indices.Length / 3));

    /// <summary>The position of the head's bone.</summary>
    public Vector3 Head => PositionOf("Head");

    public Vector3 PositionOf(string bone) => dressed.CharacterView!.GetTransform(bone)!.Position;

    public void StandAt(Vector3 feet, float turn)
    {
        Body.Position = feet;
        Body.Angles = new Vector3(0, turn, 0);
    }

    /// <summary>Sets a blend shape on every part that has it, 0 to 100.</summary>
    public void SetBlendShape(string name, float weight)
    {
        foreach (var renderer in Skinned)
            renderer.SetBlendShape(name, weight);
    }

    /// <summary>A face at rest looks cold. From 0.7 on the mouth opens.</summary>
    public void Smile(float broadness)
    {
        SetBlendShape("FaceMouth.mouthSmile_L", 100 * broadness);
        SetBlendShape("FaceMouth.mouthSmile_R", 100 * broadness);
        SetBlendShape("FaceMouth.jawOpen", 170 * MathF.Max(0, broadness - .7f));
    }

    /// <summary>Lets the upper body play a motion, as an emote does.</summary>
    public void Play(AnimationClip motion, AvatarAnimationLayer layer = AvatarAnimationLayer.UpperBody)
    {
        var animation = new AvatarAnimator(Animator);
        animation.RuntimeAnimatorController = new AnimatorOverride(Animator.Controller!);
        animation.SetClip(AvatarAnimationState.Gesture, layer, motion);
        animation.SetLayerWeight(layer, 1);
        animation.Play(AvatarAnimationState.Gesture, layer, 0);
    }

    /// <summary>Stands still from now on, in its pose or upright with spread arms.</summary>
    public void Freeze(bool upright)
    {
        if (!upright)
            Animator.Update(0);
        Animator.Enabled = false;
    }

    public void Dispose()
    {
        var body = Body;
        dressed.Dispose();
        body.DestroyNow();
        foreach (var background in backgrounds)
            background.DestroyNow();
    }
}
